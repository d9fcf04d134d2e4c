/*
 * Starts the terminal: loads the settings, opens the local database, checks that it did not fall
 * back to older data, applies pending data changes and then goes to the login or the first
 * registration. bootSequence guards the single run and does the navigation, while runBootSteps
 * holds the order of the steps. A step that answers that something else has taken over ends the
 * boot without navigating, and an error thrown by a step does the same by rejecting. The settings
 * must be loaded first, since later steps read them from the store.
 */
import { navigateTo, setNavigator } from '@/core/history'
import { startRecord } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppStore, AppThunk } from '@/core/store'
import { isBackupRecoveryEnabled } from '@/helper/Database/backup/isBackupRecoveryEnabled'
import { clearRecoveryState, dbRestoreBackup, triggerRecovery } from '@/helper/Database/backup/recovery'
import { dbBackupSyncConfig, dbConsumeHardwareAccelerationAutoFlag } from '@/helper/Database/backup/shellConfig'
import { findSoundBackup, listBackups, markDatabaseSound } from '@/helper/Database/backup/snapshots'
import { clearOldData } from '@/helper/Database/clearOldData'
import { db } from '@/helper/Database/database'
import { classifyDatabaseError, type DatabaseErrorType } from '@/helper/Database/databaseErrors'
import { flushCatalogWrites } from '@/helper/Database/flushCatalogWrites'
import { openDatabase } from '@/helper/Database/openDatabase'
import { estimateStorage, requestPersistentStorage } from '@/helper/Database/storageSpace'
import { restartApp } from '@/helper/Function/appWindow'
import { getErrorMessage } from '@/helper/Function/errors'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { isDesktopShell } from '@/helper/Function/platform'
import { flushPendingCrashes } from '@/helper/Function/report/flushPendingCrashes'
import { reportError } from '@/helper/Function/report/reportError'
import { loadSettings } from '@/helper/Function/settings/loadSettings'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { resetSynchronizationMarkers } from '@/helper/Function/settings/synchronizationMarkers'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { UPDATE_COMMANDS } from '@/sync/updateCommands'
import { createDatabaseErrorCode, showDatabaseOpenBlocker, showVersionUpdateBlocker } from './databaseBlockers'
import { keepLastNumbers } from './keepLastNumbers'
import { tellWipeFailure } from './tellWipeFailure'
import { watchContingencyPairUpdates } from './watchContingencyPairUpdates'

/**
 * Declared with var because only that makes them typed properties of globalThis.
 */
declare global {
  var dispatch: AppStore['dispatch']
  var getState: AppStore['getState']
  var operationalSystem: string
}

/**
 * The comparison is strict, so exactly 80 percent is not reported.
 */
const STORAGE_WARNING_PERCENT = 80
const ROLLBACK_NOTICE_MS = 10_000
const LOGO_PAUSE_MS = 1000

/**
 * A platform without an entry keeps its own name: win32 becomes windows, linux stays linux.
 */
const SYSTEM_NAMES: Record<string, string> = { win32: 'windows', darwin: 'mac' }

/**
 * Lives with the module, so it survives scenes being mounted again and is reset when the page is
 * loaded anew.
 */
const boot = { hasBegun: false }

function logStep(text: string): void {
  console.info(text)
  writeNativeLog(text)
}

/**
 * Brings the terminal from a fresh process to the login or the first registration; the only road into the application.
 * Calls `onSettled` when its steps are over, however they ended. A start has one: a second call does nothing.
 */
export function bootSequence(onSettled = () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (boot.hasBegun) return
    // Set before the first await, so that two calls in quick succession can't both get through.
    boot.hasBegun = true
    setNavigator()
    logStep('event=splash_start')
    // These globals are set before the steps run, so code called by a step can already use them.
    globalThis.dispatch = dispatch as AppStore['dispatch']
    globalThis.getState = getState
    globalThis.operationalSystem = SYSTEM_NAMES[startRecord.platform] ?? startRecord.platform

    // The callback also runs when a step throws; the error then passes on and no navigation
    // follows.
    if (!(await dispatch(runBootSteps()).finally(onSettled))) return
    // The clock starts before the import, so loading and pause overlap instead of adding up. Only
    // the pause is awaited.
    const logoPause = sleep(LOGO_PAUSE_MS)
    // The next scene is loaded while the logo stands.
    void (getState().HelperSettings.system.initialized ? import('./LoginScene') : import('./InitialSettingScene'))
    await logoPause
    // Reads the state again after the pause instead of keeping the earlier answer.
    const target = getState().HelperSettings.system.initialized ? 'Login' : 'InitialSetting'
    logStep(`event=splash_redirect|target=${target}`)
    navigateTo(`/${target}`)
  }
}

/** Answers false when a recovery or a blocking screen has taken over. */
function runBootSteps(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // Its answers are only reported: nothing waits for them.
    void askPersistentStorage()
    await dispatch(loadSettings())
    await dispatch(applyVideoFallback())
    dispatch(tellWipeFailure())
    // Comes after the video fallback, so the settings handed over already include a change made
    // there.
    await dbBackupSyncConfig(getState().HelperSettings)
    void flushPendingCrashes()
    watchContingencyPairUpdates()

    // The steps below work on the local database and make no sense without it.
    if (!(await dispatch(openLocalDatabase()))) return false
    // A true answer means a restart is under way, so nothing more may touch the data.
    if (await dispatch(handleRollback())) return false
    // Reached only with an open database and no restore under way; a start that fails earlier
    // leaves the recovery state as it was.
    await clearRecoveryState()
    await dispatch(keepLastNumbers())

    logStep('Verificando atualizações')
    // A failing data change throws out of here, so the terminal doesn't reach the login with half
    // of its changes applied.
    await dispatch(runUpdateCommands())
    logSessionState(getState().HelperSettings.system.initialized === true)

    if (getState().HelperSettings.system.enableDbAutoClean) {
      logStep('Limpando dados antigos')
      // Not awaited, so a long cleaning doesn't hold up the login. It starts after the data
      // changes are done.
      void clearOldData(false)
    }
    return true
  }
}

async function askPersistentStorage(): Promise<void> {
  if (!isDesktopShell()) return
  logStep('Solicitando armazenamento persistente')
  const persistResult = await requestPersistentStorage()
  const estimateResult = await estimateStorage()
  // No answer at all counts as a refusal. The estimate is fetched even when persistence was
  // granted, because the check below needs it.
  if (!persistResult?.persisted) {
    const detail = JSON.stringify({ persistResult, estimateResult })
    reportError('low', 'terminal-storage', `Armazenamento persistente não foi concedido: ${detail}`)
  }
  // An unknown usage counts as 0 and raises no report.
  if ((estimateResult?.usagePercent ?? 0) > STORAGE_WARNING_PERCENT) {
    const detail = JSON.stringify(estimateResult)
    reportError('medium', 'terminal-storage', `Quota de armazenamento acima de 80%: ${detail}`)
  }
}

/** The shell turned video acceleration off after repeated crashes of the screen: keep it off, and say so. */
function applyVideoFallback(): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!(await dbConsumeHardwareAccelerationAutoFlag())) return
    // Saved before it is reported and shown, so neither claims a change that failed to be stored.
    await dispatch(saveSettings({ system: { disableHardwareAcceleration: true } }))
    reportError(
      'medium',
      'terminal-video',
      'Aceleração de vídeo desligada automaticamente após quedas repetidas da tela do PDV.',
    )
    dispatch(
      dialogShow({
        title: 'Aceleração de vídeo desligada',
        text: [
          'A tela do sistema fechou sozinha várias vezes nesta máquina.',
          'Para manter o PDV funcionando, a aceleração de vídeo foi desligada automaticamente.',
          '',
          'O sistema continua normal, apenas com menos efeitos visuais. Avise o suporte para verificar o driver de vídeo deste computador.',
        ].join('<br/>'),
      }),
    )
  }
}

/** Opens the local database; when it can't be opened, a recovery or a blocking screen takes over and the boot ends. */
function openLocalDatabase(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    logStep('Abrindo banco de dados')
    const { opened, attempts, error, errorType: reportedType } = await openDatabase()
    if (opened) return true

    // The type named by openDatabase wins; the error is classified here only when none was given.
    const errorType: DatabaseErrorType = reportedType ?? classifyDatabaseError(error)
    // The same code goes into the report and onto the blocking screen, so the two can be matched.
    const errorCode = createDatabaseErrorCode()
    // The backups are listed only when recovery is enabled in the settings.
    const backupAvailable = isBackupRecoveryEnabled(getState().HelperSettings) && (await listBackups()).length > 0
    reportError(
      'high',
      'terminal-database',
      JSON.stringify({
        event: 'database_open_failed',
        errorCode,
        errorType,
        attempts,
        backupAvailable,
        error: error instanceof Error ? error.message : String(error ?? ''),
      }),
    )
    // Ends here without trying a recovery: a version conflict gets its own screen.
    if (errorType === 'version') {
      await dispatch(showVersionUpdateBlocker(errorCode))
      return false
    }
    if (errorType === 'unavailable') {
      const recovery = await triggerRecovery('open_unavailable')
      // Both answers mean the start is already taken care of. With any other, the operator gets
      // the general blocking screen below.
      if (recovery === true || recovery === 'blocked') return false
    }
    dispatch(showDatabaseOpenBlocker(errorType, backupAvailable, errorCode))
    return false
  }
}

/**
 * Whether the database went back in time. The last signal is written into it first and into the storage then: a smaller
 * or missing one in the database belongs to older data.
 */
export function isRolledBack(databaseSignal: number, storedSignal: number): boolean {
  // Equal signals are normal. With 1000 stored, a database at 999 went back; a database at 1000
  // with 999 stored was merely stopped between the two writes.
  return databaseSignal < storedSignal
}

/** Answers true when a good copy is being put back and the application restarts. */
function handleRollback(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    logStep('Verificando último sinal do banco de dados')
    // A missing or unreadable signal counts as 0. A new terminal compares 0 with 0 and passes,
    // while an emptied database with 1000 in the storage is found out.
    const databaseSignal = Number((await db.meta.get('lastSignal'))?.value) || 0
    const storedSignal = Number(storage.getItem('lastSignal')) || 0
    if (!isRolledBack(databaseSignal, storedSignal)) {
      // Only a database that passed the comparison gets the mark.
      await markDatabaseSound(true)
      return false
    }

    reportError(
      'high',
      'terminal-database',
      `Possível rollback do banco de dados detectado. Último sinal no DB: ${databaseSignal}, último sinal no localStorage: ${storedSignal}`,
    )
    const settings = getState().HelperSettings
    // Null both when recovery is disabled and when no sound copy exists; either way the path
    // without a restore follows.
    const backup = isBackupRecoveryEnabled(settings) ? await findSoundBackup() : null
    if (backup) {
      reportError(
        'high',
        'terminal-database',
        'Snapshot local sendo restaurado automaticamente apos deteccao de rollback.',
      )
      if (await dbRestoreBackup(backup.name)) {
        // The restored copy is older than the stored signal. If that signal stayed, the next start
        // would detect a rollback again and restore once more.
        storage.removeItem('lastSignal')
        restartApp()
        return true
      }
    }
    // Without a restored copy the terminal goes on with the older database. The old markers would
    // claim data it no longer has, so they are reset and the catalogue is loaded in full.
    await dispatch(saveSettings({ synchronization: resetSynchronizationMarkers() }))
    reportError(
      'medium',
      'terminal-database',
      'Marcadores de sincronização zerados após rollback do banco: recarga completa do catálogo agendada.',
    )
    const nextStep = settings.synchronization.active
      ? 'os produtos estão sendo recarregados da nuvem.'
      : 'sincronize com a nuvem para recarregar os produtos.'
    // Loaded on demand, as only this rare path needs it.
    const { showFastMessage } = await import('@/core/notice/showFastMessage')
    showFastMessage(`A base do caixa foi recuperada: ${nextStep}`, 'warning', ROLLBACK_NOTICE_MS)
    return false
  }
}

/** Applies, in order and once each, the data changes that newer versions of the program brought. */
export function runUpdateCommands(commands = UPDATE_COMMANDS): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const lastApplied = Number(getState().HelperSettings.system.lastUpdateCommand)
    // Keys arrive as strings and are compared as numbers. With 20260005 applied, and keys ending
    // in 05, 06, 07, 08 and 11, the last four remain.
    const pending = Object.keys(commands)
      .map(Number)
      .filter(key => key > lastApplied)
      .sort((a, b) => a - b)
    // One at a time, since a later change may build on the data left by an earlier one.
    for (const key of pending) {
      try {
        await commands[key](dispatch, getState)
        // Waits for the catalogue writes before the key is recorded; otherwise a stop in between
        // could mark a change whose data never arrived.
        await flushCatalogWrites()
      } catch (error) {
        const message = getErrorMessage(error)
        dispatch(
          dialogShow({
            title: 'Houve uma falha',
            text: `Desculpe, houve uma falha ao atualizar banco de dados.<br/><br/>${escapeHtml(message)}`,
            buttons: [],
          }),
        )
        // Thrown on so that the later changes don't run and the boot stops.
        throw error
      }
      // Recorded after each change and not once at the end: if the third of four fails, the first
      // two are not repeated at the next start.
      await dispatch(saveSettings({ system: { lastUpdateCommand: key } }))
    }
  }
}

/**
 * Logs whether the session entries exist and not what they contain, so no user or password data
 * gets into the log.
 */
function logSessionState(initialized: boolean): void {
  const isStored = (key: string) => Boolean(storage.getItem(key))
  logStep(
    [
      'event=splash_session_state',
      `initialized=${initialized}`,
      `logged_user_present=${isStored('loggedUser')}`,
      `keep_connected=${storage.getItem('keepConnected') === '1'}`,
      `last_password_present=${isStored('keepConnectedVerifier')}`,
      `last_user_present=${isStored('lastUser')}`,
    ].join('|'),
  )
}
