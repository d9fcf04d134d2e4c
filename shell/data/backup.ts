import { constants, existsSync } from 'node:fs'
import { copyFile, link, mkdir, readdir, rm, stat, utimes, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { SnapshotEntry } from '../channels'
import { type Environment, isWindows } from '../environment'
import { getMessage } from '../file/log'
import { LOCKED_FILE_CODES } from '../file/retryWhileLocked'
import { getErrorCode, renameWithRetry } from '../file/writeFileWhole'
import { readLogGenerations, SQLITE_LOG_ENDING } from './readLogGenerations'
import { readSoundSnapshot } from './soundSnapshot'
import { STORAGE_FOLDER } from './terminalStorage'

export const BACKUP_DIR_NAME = 'backups'
export const BACKUP_PREFIX = 'quenvar-'
export const TMP_PREFIX = '.tmp-backup-'
export const RESTORE_FLAG_FILE = '.restore-pending'
export const RESTORE_IN_PROGRESS_FILE = '.restore-in-progress'
export const RECOVERY_PENDING_FILE = '.recovery-pending'
export const RECOVERY_BLOCKED_FILE = '.recovery-blocked'
/** The current snapshot and the one before, in case the newest was taken from data that was already broken. */
export const MAX_BACKUPS = 2
export const MAX_RESTORE_ATTEMPTS = 3
/**
 * Where a snapshot is copied before it takes the place of the data: on the same volume, so that a restore ends with
 * renames.
 */
export const RESTORE_STAGING_DIR = '.quenvar-restoring'
export const TRASH_SUFFIX = '.trash'
/** While the application runs, a younger temporary folder may be a copy in progress. */
const LONGEST_COPY_MS = 600_000
/** Lies in a snapshot that lacks some of the shop's data, and says which. */
const INCOMPLETE_FILE = '.incomplete'

/** Caches that the browser builds again, and files that are open while the program runs. Top level only. */
export const SKIPPED_ENTRIES: readonly string[] = [
  'Cache',
  'Code Cache',
  'GPUCache',
  'DawnCache',
  'DawnGraphiteCache',
  'DawnWebGPUCache',
  'ShaderCache',
  'GrShaderCache',
  'blob_storage',
  'Crashpad',
  'logs',
  'LOCK',
  'LOG',
  'LOG.old',
  'lockfile',
  RESTORE_STAGING_DIR,
  INCOMPLETE_FILE,
]

/** The browser keeps the local database here. */
const DATABASE_FOLDER = 'IndexedDB'

export type SnapshotTrigger = 'boot' | 'shutdown' | 'application'

export function getBackupDir({ productFolder }: Environment): string {
  return path.join(productFolder, BACKUP_DIR_NAME)
}

export function getFlagPath({ productFolder }: Environment): string {
  return path.join(productFolder, RESTORE_FLAG_FILE)
}

export function getRestoreInProgressPath({ productFolder }: Environment): string {
  return path.join(productFolder, RESTORE_IN_PROGRESS_FILE)
}

export function getRecoveryPendingPath({ productFolder }: Environment): string {
  return path.join(productFolder, RECOVERY_PENDING_FILE)
}

export function getRecoveryBlockedPath({ productFolder }: Environment): string {
  return path.join(productFolder, RECOVERY_BLOCKED_FILE)
}

export async function ensureBackupDir(environment: Environment): Promise<string> {
  const folder = getBackupDir(environment)
  await mkdir(folder, { recursive: true })
  return folder
}

/** Takes the snapshot of a start or a quit, which goes on whether there is one or not: this never throws. */
export async function performBackup(
  environment: Environment,
  trigger: 'boot' | 'shutdown',
): Promise<SnapshotEntry | null> {
  const { log } = environment
  const tag = `[BACKUP] (${trigger})`
  if (!isWindows(environment)) {
    log.debug(tag, 'Nao eh Windows, ignorando')
    return null
  }
  if (trigger === 'boot' && isRecoveryPending(environment)) {
    log.info(tag, 'Recuperacao pendente; backup de boot ignorado ate validar o banco')
    return null
  }
  try {
    return await takeSnapshot(environment, trigger)
  } catch (error) {
    log.error(tag, error instanceof SnapshotError ? error.message : `Erro: ${getMessage(error)}`)
    return null
  }
}

/** Whether a recovery is under way or has been given up. A snapshot taken now could push the last good one out. */
function isRecoveryPending(environment: Environment): boolean {
  return [getRecoveryPendingPath, getRecoveryBlockedPath, getFlagPath, getRestoreInProgressPath].some(getPath =>
    existsSync(getPath(environment)),
  )
}

class SnapshotError extends Error {}

/** Copies the data folder into a new snapshot; null when there is no data yet. The application may be running. */
export async function takeSnapshot(environment: Environment, trigger: SnapshotTrigger): Promise<SnapshotEntry | null> {
  const { log, userDataFolder } = environment
  const tag = `[BACKUP] (${trigger})`
  log.info(tag, 'userData path:', userDataFolder)
  if (!existsSync(userDataFolder)) {
    log.warn(tag, 'userData nao existe, pulando')
    return null
  }
  const backupDir = await ensureBackupDir(environment)
  await cleanupTempBackups(environment, trigger === 'application' ? environment.now() - LONGEST_COPY_MS : undefined)
  // Old snapshots go before the copy is made, so that a disk that is nearly full never has to hold a third one.
  await cleanupOldBackups(environment, MAX_BACKUPS - 1)

  const timestamp = environment.now()
  const name = `${BACKUP_PREFIX}${timestamp}`
  const snapshot = path.join(backupDir, name)
  const temporary = path.join(backupDir, `${TMP_PREFIX}${timestamp}`)
  log.info(tag, 'Iniciando', userDataFolder, '->', snapshot)
  log.debug(tag, 'Diretorios/arquivos em userData:', (await readdir(userDataFolder)).join(', '))
  const giveUp = async (reason: string, error: unknown): Promise<never> => {
    await removeQuietly(temporary)
    throw new SnapshotError(`${reason} ${getMessage(error)}`)
  }
  const [last] = await listSnapshotFolders(environment)
  const holes = await copyData(userDataFolder, temporary, last && path.join(backupDir, last)).catch(error =>
    giveUp('Falha ao copiar (possivel disco cheio):', error),
  )
  if (holes.length > 0) {
    log.warn(tag, 'Copia incompleta, arquivos em uso:', holes.join(', '))
    await writeFile(path.join(temporary, INCOMPLETE_FILE), holes.join('\n'), { flush: true }).catch(error =>
      giveUp('Falha ao copiar (possivel disco cheio):', error),
    )
  }
  await renameWithRetry(temporary, snapshot).catch(error => giveUp('Falha ao promover backup temporario:', error))

  if (existsSync(path.join(snapshot, STORAGE_FOLDER))) log.info(tag, 'localStorage encontrado no backup')
  else log.warn(tag, 'localStorage NAO encontrado no backup!')
  await cleanupOldBackups(environment)
  log.info(tag, `Concluido em ${environment.now() - timestamp}ms`)
  return { name, path: snapshot, timestamp }
}

/** Copies the data folder, and answers which of the shop's data the copy lacks. */
async function copyData(source: string, destination: string, earlier: string | undefined): Promise<string[]> {
  const database = path.join(source, DATABASE_FOLDER)
  const copy = async () => {
    await removeQuietly(destination)
    const generations = await readLogGenerations(database)
    const locked = await copyDirRecursive(source, destination, SKIPPED_ENTRIES, earlier)
    const holes = locked.map(file => path.relative(source, file)).filter(isShopData)
    return { holes, isSettled: generations === (await readLogGenerations(database)) }
  }
  // The running database may replace a file or begin a new log under the copy: the next one finds it settled.
  const first = await copy().catch(error => {
    if (getErrorCode(error) !== 'ENOENT') throw error
  })
  const { holes, isSettled } = first?.isSettled ? first : await copy()
  return isSettled ? holes : [...holes, DATABASE_FOLDER]
}

/** The database's lock file is always held while it runs, and holds nothing. */
function isShopData(name: string): boolean {
  const [folder] = name.split(path.sep)
  return (folder === DATABASE_FOLDER && path.basename(name) !== 'LOCK') || folder === STORAGE_FOLDER
}

/** Whether the snapshot has every file of the local database and of the local storage. */
export function isSnapshotWhole(snapshot: string): boolean {
  return !existsSync(path.join(snapshot, INCOMPLETE_FILE))
}

/**
 * Copies a folder that may be in use, and answers what it left out because it was locked; any other failure ends the
 * copy. `skipped` counts at the top level only. `earlier` is a copy of the same folder, from which unchanged tables are
 * taken.
 */
export async function copyDirRecursive(
  source: string,
  destination: string,
  skipped: readonly string[] = [],
  earlier?: string,
): Promise<string[]> {
  const entries = await readdir(source, { withFileTypes: true })
  const locked: string[] = []
  await mkdir(destination, { recursive: true })
  for (const entry of entries.sort(byDatabaseOrder)) {
    if (skipped.includes(entry.name)) continue
    const [from, to] = [path.join(source, entry.name), path.join(destination, entry.name)]
    const before = earlier && path.join(earlier, entry.name)
    try {
      if (entry.isDirectory()) locked.push(...(await copyDirRecursive(from, to, [], before)))
      else if (entry.isFile() && !(before && (await reuseTable(from, before, to)))) await copyWithTime(from, to)
    } catch (error) {
      if (!LOCKED_FILE_CODES.includes(getErrorCode(error))) throw error
      locked.push(from)
    }
  }
  return locked
}

/**
 * The local database never changes a table once it is written. One that the last snapshot has already is shared with
 * it, so that the snapshot after a sale copies what is new and not a catalogue of 100,000 products.
 */
async function reuseTable(table: string, earlierCopy: string, copy: string): Promise<boolean> {
  if (!table.endsWith('.ldb')) return false
  const [now, before] = await Promise.all([stat(table), stat(earlierCopy).catch(() => null)])
  const isUnchanged = before?.size === now.size && Math.abs(before.mtimeMs - now.mtimeMs) < 1
  // Some file systems share no file between two folders: there the table is copied.
  return (
    isUnchanged &&
    link(earlierCopy, copy).then(
      () => true,
      () => false,
    )
  )
}

async function copyWithTime(from: string, to: string): Promise<void> {
  await copyFile(from, to, constants.COPYFILE_FICLONE)
  const { atimeMs, mtimeMs } = await stat(from)
  await utimes(to, atimeMs / 1000, mtimeMs / 1000)
}

/**
 * The local database lists its tables in a manifest and writes new records to a log. Copied in the order manifest,
 * tables, log, a database in use comes out whole, as it was when the copy began or a little later. A browser that keeps
 * it in SQLite instead of LevelDB has one file for the tables, and its log comes last too.
 */
function byDatabaseOrder(a: { name: string }, b: { name: string }): number {
  const isLog = (name: string) => name.endsWith('.log') || name.endsWith(SQLITE_LOG_ENDING)
  const getRank = (name: string) => (/^(CURRENT|MANIFEST)/.test(name) ? 0 : isLog(name) ? 2 : 1)
  return getRank(a.name) - getRank(b.name) || a.name.localeCompare(b.name)
}

/** Keeps the newest snapshots: before all the one that is known to be sound, then whole ones before incomplete ones. */
export async function cleanupOldBackups(environment: Environment, keep = MAX_BACKUPS): Promise<void> {
  const sound = readSoundSnapshot(environment)
  const names = await listSnapshotFolders(environment)
  const newestFirst = names.sort((a, b) => getTimestamp(b) - getTimestamp(a))
  const getWorth = (name: string) =>
    name === sound ? 2 : Number(isSnapshotWhole(path.join(getBackupDir(environment), name)))
  const soundFirst = newestFirst.sort((a, b) => getWorth(b) - getWorth(a))
  for (const name of soundFirst.slice(keep)) await removeQuietly(path.join(getBackupDir(environment), name))
}

async function cleanupTempBackups(environment: Environment, before = Number.POSITIVE_INFINITY): Promise<void> {
  const folder = getBackupDir(environment)
  for (const name of await readdir(folder).catch(() => [])) {
    const isYoung = Number(name.slice(TMP_PREFIX.length)) >= before
    if (name.startsWith(TMP_PREFIX) && !isYoung) await removeQuietly(path.join(folder, name))
  }
}

/** Deletes a file or a folder; what cannot be deleted now goes at the next clean-up. */
export async function removeQuietly(target: string): Promise<void> {
  await rm(target, { recursive: true, force: true }).catch(() => {})
}

async function listSnapshotFolders(environment: Environment): Promise<string[]> {
  const entries = await readdir(getBackupDir(environment), { withFileTypes: true }).catch(() => [])
  return entries.filter(entry => entry.isDirectory() && entry.name.startsWith(BACKUP_PREFIX)).map(entry => entry.name)
}

/** 0 for a name without a time: such a folder counts as the oldest. */
function getTimestamp(name: string): number {
  const digits = name.slice(BACKUP_PREFIX.length)
  return /^\d+$/.test(digits) ? Number(digits) : 0
}

/** The snapshots that can bring a database back, newest first. */
export async function listSnapshots(environment: Environment): Promise<SnapshotEntry[]> {
  if (!isWindows(environment)) return []
  const folder = getBackupDir(environment)
  const names = (await listSnapshotFolders(environment)).filter(name =>
    existsSync(path.join(folder, name, DATABASE_FOLDER)),
  )
  const entries = names.map(async name => {
    const snapshot = path.join(folder, name)
    return { name, path: snapshot, timestamp: getTimestamp(name) || (await stat(snapshot)).mtimeMs }
  })
  return (await Promise.all(entries)).sort((a, b) => b.timestamp - a.timestamp)
}
