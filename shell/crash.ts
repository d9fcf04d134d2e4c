import { execFile } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { freemem, totalmem } from 'node:os'
import path from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import type { CrashRecord, StorageSnapshot } from './channels'
import { type Environment, isWindows } from './environment'
import { getMessage } from './file/log'
import { writeFileWholeSync } from './file/writeFileWhole'
import { findWindowsProgram } from './machine/windowsProgram'

export const CRASH_FILE = '.crash-pending.json'
export const MAX_PENDING_CRASHES = 20
export const MEASURE_BUDGET_MS = 1_500
const FREE_SPACE_LIMIT_MS = 4_000
export const CRASH_DUMP_FOLDER = 'Crashpad'

export function getCrashFilePath({ productFolder }: Environment): string {
  return path.join(productFolder, CRASH_FILE)
}

/** Crashes that the Portal does not know of yet, oldest first. Only the shell writes this file. */
export function readPendingCrashes(environment: Environment): CrashRecord[] {
  try {
    const records: unknown = JSON.parse(readFileSync(getCrashFilePath(environment), 'utf8'))
    return Array.isArray(records) ? records : []
  } catch {
    return []
  }
}

/** Queues a crash for the Portal; a machine that keeps crashing drops its oldest records. Never throws. */
export function recordRendererCrash(environment: Environment, record: CrashRecord): void {
  try {
    const records = [...readPendingCrashes(environment), record].slice(-MAX_PENDING_CRASHES)
    writeFileWholeSync(getCrashFilePath(environment), JSON.stringify(records))
  } catch (error) {
    environment.log.error('[CRASH] Falha ao registrar a queda para envio ao Portal:', getMessage(error))
  }
}

/** Takes out the records that were sent; those recorded meanwhile stay. */
export function removePendingCrashes(environment: Environment, sent: readonly CrashRecord[]): void {
  const rest = readPendingCrashes(environment)
  for (const record of sent) {
    const index = rest.findIndex(candidate => isDeepStrictEqual(candidate, record))
    if (index >= 0) rest.splice(index, 1)
  }
  if (rest.length > 0) writeFileWholeSync(getCrashFilePath(environment), JSON.stringify(rest))
  else rmSync(getCrashFilePath(environment), { force: true })
}

/** Builds and queues the record of a process that died. */
export async function reportDeadProcess(
  environment: Environment,
  death: Pick<CrashRecord, 'kind' | 'reason' | 'exitCode' | 'url' | 'serviceName'>,
  version: string,
): Promise<void> {
  const occurredAt = new Date(environment.now()).toISOString()
  const storage = await getStorageSnapshot(environment)
  recordRendererCrash(environment, {
    ...death,
    version,
    memory: { total: totalmem(), free: freemem() },
    storage,
    occurredAt,
  })
}

/** Tells a machine without disk space apart from a screen that died for another reason. */
export async function getStorageSnapshot(environment: Environment): Promise<StorageSnapshot> {
  const { userDataFolder, now } = environment
  const [{ bytes, partial }, freeDiskBytes] = await Promise.all([
    measureDirectory(userDataFolder, now() + MEASURE_BUDGET_MS, now),
    getFreeDiskSpaceAsync(environment, userDataFolder),
  ])
  return { userDataPath: userDataFolder, userDataBytes: bytes, userDataPartial: partial, freeDiskBytes }
}

/** The folder has thousands of small files and the operator waits: what is not counted in time is marked. */
export async function measureDirectory(
  folder: string,
  deadline: number,
  now: () => number = Date.now,
): Promise<{ bytes: number; partial: boolean }> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => null)
  if (!entries) return { bytes: 0, partial: true }
  let bytes = 0
  let partial = false
  for (const entry of entries) {
    if (now() > deadline) return { bytes, partial: true }
    const target = path.join(folder, entry.name)
    if (entry.isDirectory()) {
      const inner = await measureDirectory(target, deadline, now)
      bytes += inner.bytes
      partial ||= inner.partial
    } else if (entry.isFile()) {
      bytes += await stat(target).then(
        ({ size }) => size,
        () => 0, // vanished or locked meanwhile
      )
    }
  }
  return { bytes, partial }
}

/** Free bytes on the drive of a folder; null off Windows and when Windows does not answer in time. */
export function getFreeDiskSpaceAsync(environment: Environment, folder: string): Promise<number | null> {
  if (!isWindows(environment)) return Promise.resolve(null)
  // One letter and nothing else: it becomes part of a command.
  const drive = /^[a-z](?=:)/i.exec(folder)?.[0] ?? 'C'
  return new Promise(resolve => {
    execFile(
      findWindowsProgram(environment, 'powershell.exe'),
      ['-NoProfile', '-Command', `(Get-PSDrive -Name '${drive}').Free`],
      { timeout: FREE_SPACE_LIMIT_MS, windowsHide: true },
      (error, output) => resolve(!error && /^\d+$/.test(output.trim()) ? Number(output.trim()) : null),
    )
  })
}
