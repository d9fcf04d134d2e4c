import { dialogShow } from '@/core/slices/dialogQueue'
import { restartApp } from '@/helper/Function/appWindow'
import { reportError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { sleep } from '@/helper/Function/sleep'
import { askSnapshotShell } from './askSnapshotShell'
import { isBackupRecoveryEnabled, isWindowsDesktopShell } from './isBackupRecoveryEnabled'
import { findSoundBackup, listBackups, markDatabaseSound } from './snapshots'

/** What made the program doubt its database. */
export type RecoveryReason = 'open_unavailable' | 'canary' | 'reactive' | 'manual' | 'unknown'

const WARNING_MS = 5_000

/** One run of the program asks for at most one recovery. */
export const recovery = { started: false }

/** The database of this start is sound: recoveries may be counted anew. */
export function clearRecoveryState(): Promise<boolean> {
  return askSnapshotShell('clear_recovery_state', false, {
    operation: 'clearRecoveryState',
    text: 'Erro ao limpar estado de recuperação',
  })
}

/** Has the shell restore that snapshot at the next start; false when it can't, or when two restores already failed. */
export async function dbRestoreBackup(name: string): Promise<boolean> {
  if (!isWindowsDesktopShell()) return false
  const log = { operation: 'dbRestoreBackup', text: 'Erro ao agendar restore', report: reportBackupFailure }
  const snapshots = await listBackups()
  if (!snapshots.some(snapshot => snapshot.name === name)) {
    const message = `${log.text}: Backup nao encontrado: ${name}`
    writeLocalLog(log.operation, null, message)
    reportBackupFailure(message)
    return false
  }
  const isClaimed = await askSnapshotShell('claim_recovery_attempt', null, log)
  if (isClaimed === false) reportBackupFailure('Limite de tentativas de recuperação automática atingido.')
  return isClaimed === true && (await askSnapshotShell('schedule_restore', false, log, { name }))
}

function reportBackupFailure(message: string): void {
  reportError('high', 'terminal-backup', message)
}

export async function forceRestoreLatest(): Promise<boolean> {
  const [newest] = await listBackups()
  return newest ? dbRestoreBackup(newest.name) : false
}

/**
 * The automatic recovery: tells the operator, has the last good copy restored and restarts the program. "blocked" when
 * earlier recoveries did not help; false when the caller has to deal with the failure itself.
 */
export async function triggerRecovery(reason: RecoveryReason = 'unknown'): Promise<boolean | 'blocked'> {
  if (recovery.started) return false
  recovery.started = true

  const isEnabled = isBackupRecoveryEnabled(getLocalSettings())
  const snapshots = isEnabled ? await listBackups() : []
  const request = {
    event: 'database_recovery_requested',
    reason,
    backupEnabled: isEnabled,
    backupAvailable: snapshots.length > 0,
  }
  reportError('high', 'terminal-database', JSON.stringify(request))
  await markDatabaseSound(false)

  if (await isRecoveryBlocked()) {
    showRecoveryDialog(
      'Recuperação automática interrompida',
      'A recuperação automática foi interrompida após tentativas sem sucesso para evitar um ciclo de reinícios. Não apagamos os dados atuais. Feche completamente o Quenvar, não reinstale o aplicativo e informe este aviso ao suporte para orientar a recuperação.',
    )
    return 'blocked'
  }
  if (snapshots.length === 0) {
    recovery.started = false
    return false
  }

  showRecoveryDialog(
    'Recuperando dados',
    'Detectamos um problema no banco de dados local.<br>O sistema vai reiniciar em <b>5 segundos</b> e restaurar automaticamente a cópia local mais recente.<br><br>Por favor, não desligue o computador. A cópia pode não conter uma operação feita imediatamente antes da falha; confira as vendas e a sincronização quando o sistema voltar.',
  )
  await sleep(WARNING_MS)
  const snapshot = await findSoundBackup()
  if (snapshot && (await dbRestoreBackup(snapshot.name))) {
    restartApp()
    return true
  }

  reportError('high', 'terminal-database', 'Não foi possível preparar a restauração da cópia local.')
  showRecoveryDialog(
    'Recuperação não concluída',
    'Não foi possível preparar a recuperação automática do banco local.<br><br>Não apagamos os dados atuais. Feche completamente o Quenvar, libere espaço se necessário e tente abrir novamente. Se o erro continuar, anote este aviso para o suporte.',
  )
  return false
}

function isRecoveryBlocked(): Promise<boolean> {
  return askSnapshotShell('is_recovery_blocked', false, {
    operation: 'triggerRecovery',
    text: 'Erro ao consultar o bloqueio da recuperação',
  })
}

/** The database can fail before there is a screen to say it on. */
function showRecoveryDialog(title: string, text: string): void {
  globalThis.dispatch?.(dialogShow({ title, text }))
}
