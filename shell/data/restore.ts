import { existsSync, readFileSync } from 'node:fs'
import { copyFile, mkdir, readdir, rm } from 'node:fs/promises'
import path from 'node:path'
import type { Environment } from '../environment'
import { getMessage, type Log } from '../file/log'
import { renameWithRetry, syncFolder, writeFileWhole } from '../file/writeFileWhole'
import {
  BACKUP_PREFIX,
  getBackupDir,
  getFlagPath,
  getRecoveryBlockedPath,
  getRestoreInProgressPath,
  MAX_RESTORE_ATTEMPTS,
  RESTORE_STAGING_DIR,
  removeQuietly,
  SKIPPED_ENTRIES,
  TRASH_SUFFIX,
} from './backup'
import { syncFile } from './soundSnapshot'

type RestoreItem = {
  target: string
  trash: string
  hadTarget: boolean
  step: 'untouched' | 'archived' | 'promoted'
}

/** Applies the restore that was scheduled, before anything in the data folder is in use. Never throws. */
export async function processRestoreFlag(environment: Environment): Promise<void> {
  try {
    await settleInterruptedRestore(environment)
    await applyRestoreFlag(environment)
  } catch (error) {
    environment.log.error('[RESTORE] Erro:', getMessage(error))
  }
}

/**
 * What a power cut left of a restore. The staging folder goes first when a restore is complete, so while it is there
 * the restore is not: then the items moved aside are the only copy of the current data, and come back.
 */
async function settleInterruptedRestore({ userDataFolder, log }: Environment): Promise<void> {
  const staging = path.join(userDataFolder, RESTORE_STAGING_DIR)
  const isInterrupted = existsSync(staging)
  for (const name of await readdir(userDataFolder).catch(() => [])) {
    if (!name.endsWith(TRASH_SUFFIX)) continue
    const trash = path.join(userDataFolder, name)
    if (isInterrupted) {
      log.warn('[RESTORE] Restauracao interrompida, devolvendo:', name)
      await putBack(trash, trash.slice(0, -TRASH_SUFFIX.length))
    } else {
      await removeQuietly(trash)
    }
  }
  if (isInterrupted) await rm(staging, { recursive: true, force: true })
}

async function putBack(trash: string, target: string): Promise<void> {
  await rm(target, { recursive: true, force: true })
  await renameWithRetry(trash, target)
}

async function applyRestoreFlag(environment: Environment): Promise<void> {
  const { log } = environment
  const [flag, marker] = [getFlagPath(environment), getRestoreInProgressPath(environment)]
  log.info('[RESTORE] Procurando flag em:', flag)
  if (!existsSync(flag)) {
    log.debug('[RESTORE] Nenhuma flag de restore encontrada')
    // Left by a flag that was dropped for another reason; it would stop every later boot snapshot.
    await removeQuietly(marker)
    return
  }

  const name = readFileSync(flag, 'utf8').trim()
  log.info('[RESTORE] Flag encontrada:', name)
  const snapshot = path.join(getBackupDir(environment), name)
  if (!isSnapshotName(name) || !existsSync(snapshot)) {
    log.error('[RESTORE] Backup nao encontrado:', snapshot)
    await rm(flag).then(
      () => log.info('[RESTORE] Flag deletado (backup nao existia)'),
      error => log.error('[RESTORE] Falha ao deletar flag:', getMessage(error)),
    )
    await removeQuietly(marker)
    return
  }

  const attempts = readAttempts(marker)
  if (attempts >= MAX_RESTORE_ATTEMPTS) {
    log.error(`[RESTORE] Desistindo apos ${attempts} tentativas sem sucesso — flag sera descartada`)
    await writeFileWhole(getRecoveryBlockedPath(environment), '1').catch(error =>
      log.error('[RESTORE] Falha ao registrar bloqueio de recuperacao:', getMessage(error)),
    )
    await rm(flag).catch(error => log.error('[RESTORE] FALHA CRÍTICA: Nao consegui deletar flag:', getMessage(error)))
    await removeQuietly(marker)
    return
  }
  // Before the restore, so that a crash in the middle of it counts too.
  await writeFileWhole(marker, String(attempts + 1))

  const startedAt = environment.now()
  const { userDataFolder } = environment
  const attempt = `(tentativa ${attempts + 1} de ${MAX_RESTORE_ATTEMPTS})`
  log.info(`[RESTORE] Restaurando ${attempt}`, snapshot, '->', userDataFolder)
  try {
    await restoreSnapshot(snapshot, userDataFolder, log)
  } catch (error) {
    log.error('[RESTORE] Falhou, base local intacta. Nova tentativa na proxima abertura:', getMessage(error))
    return
  }
  const isFlagGone = await rm(flag).then(
    () => true,
    error => {
      log.error('[RESTORE] FALHA ao deletar flag! Será reprocessado no próximo boot:', getMessage(error))
      return false
    },
  )
  if (isFlagGone) {
    log.info('[RESTORE] Flag deletado com sucesso')
    await removeQuietly(marker)
  }
  const warning = isFlagGone ? '' : ' (AVISO: flag nao foi deletado!)'
  log.info(`[RESTORE] Concluido em ${environment.now() - startedAt}ms${warning}`)
}

/** The name of one folder in `backups`; a path, or a copy that was never finished, restores nothing. */
export function isSnapshotName(name: string): boolean {
  return name.startsWith(BACKUP_PREFIX) && path.basename(name) === name && !name.includes('\\')
}

function readAttempts(marker: string): number {
  if (!existsSync(marker)) return 0
  const text = readFileSync(marker, 'utf8').trim()
  return /^\d+$/.test(text) ? Number(text) : 1
}

/**
 * Puts a snapshot in the place of the current data. Nothing current is touched until all of the snapshot lies beside
 * it; a failure after that puts every item back, and throws.
 */
export async function restoreSnapshot(snapshot: string, userDataFolder: string, log: Log): Promise<void> {
  const staging = path.join(userDataFolder, RESTORE_STAGING_DIR)
  await mkdir(userDataFolder, { recursive: true })
  await rm(staging, { recursive: true, force: true })
  // While the staging folder is there, what was moved aside counts as current data: nothing old may be among it.
  for (const name of await readdir(userDataFolder)) {
    if (name.endsWith(TRASH_SUFFIX)) await rm(path.join(userDataFolder, name), { recursive: true, force: true })
  }
  const entries = (await readdir(snapshot, { withFileTypes: true })).filter(
    entry => (entry.isDirectory() || entry.isFile()) && !SKIPPED_ENTRIES.includes(entry.name),
  )

  try {
    await mkdir(staging)
    for (const entry of entries) {
      const [from, to] = [path.join(snapshot, entry.name), path.join(staging, entry.name)]
      await (entry.isDirectory() ? copyDirStrict(from, to) : copyFileStrict(from, to))
    }
  } catch (error) {
    await removeQuietly(staging)
    throw error
  }

  const items: RestoreItem[] = []
  try {
    for (const { name } of entries) {
      const target = path.join(userDataFolder, name)
      const item: RestoreItem = {
        target,
        trash: `${target}${TRASH_SUFFIX}`,
        hadTarget: existsSync(target),
        step: 'untouched',
      }
      items.push(item)
      if (item.hadTarget) {
        await renameWithRetry(target, item.trash)
        item.step = 'archived'
      }
      await renameWithRetry(path.join(staging, name), target)
      item.step = 'promoted'
      log.info('[RESTORE] Item restaurado:', name)
    }
    await syncFolder(userDataFolder)
  } catch (error) {
    log.error('[RESTORE] Falha ao promover, desfazendo o que ja havia sido trocado')
    let isWhole = true
    for (const item of items.reverse()) isWhole = (await undo(item, log)) && isWhole
    // What could not be put back now is put back at the next start, which looks for the staging folder.
    if (isWhole) await removeQuietly(staging)
    throw error
  }

  // The staging folder first: without it, the items moved aside count as left over.
  await rm(staging, { recursive: true, force: true })
  for (const item of items) await removeQuietly(item.trash)
}

async function undo({ target, trash, hadTarget, step }: RestoreItem, log: Log): Promise<boolean> {
  if (step === 'untouched') return true
  try {
    if (step === 'promoted') await rm(target, { recursive: true, force: true })
    if (hadTarget) await renameWithRetry(trash, target)
    return true
  } catch (error) {
    log.error('[RESTORE] Falha ao desfazer', target, getMessage(error))
    return false
  }
}

/** Copies all or fails: a missing file would replace good data with nothing. */
export async function copyDirStrict(source: string, destination: string): Promise<void> {
  await mkdir(destination, { recursive: true })
  for (const entry of await readdir(source, { withFileTypes: true })) {
    const [from, to] = [path.join(source, entry.name), path.join(destination, entry.name)]
    if (entry.isDirectory()) await copyDirStrict(from, to)
    else if (entry.isFile()) await copyFileStrict(from, to)
  }
}

/** Copies a file, and ends once the copy is on the disk: the restore relies on it. */
async function copyFileStrict(source: string, destination: string): Promise<void> {
  await copyFile(source, destination)
  await syncFile(destination)
}
