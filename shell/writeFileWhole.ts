import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, writeFileSync } from 'node:fs'
import { mkdir, open, rename } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

/** A file held by another process for a moment: a virus scanner, a database's lock file. */
export const LOCKED_FILE_CODES: readonly (string | undefined)[] = ['EBUSY', 'EPERM', 'EACCES']
const RENAME_ATTEMPTS = 5

export function getErrorCode(error: unknown): string | undefined {
  return (error as NodeJS.ErrnoException).code
}

/** Replaces a file so that a power cut leaves the old content or the new one, never a part. */
export async function writeFileWhole(file: string, content: string | Uint8Array): Promise<void> {
  await mkdir(path.dirname(file), { recursive: true })
  const handle = await open(`${file}.new`, 'w', 0o600)
  try {
    await handle.writeFile(content)
    await handle.sync()
  } finally {
    await handle.close()
  }
  await renameWithRetry(`${file}.new`, file)
  await syncFolder(path.dirname(file))
}

/** The same for small files that must be there before anything else goes on. */
export function writeFileWholeSync(file: string, content: string): void {
  mkdirSync(path.dirname(file), { recursive: true })
  const handle = openSync(`${file}.new`, 'w', 0o600)
  try {
    writeFileSync(handle, content)
    fsyncSync(handle)
  } finally {
    closeSync(handle)
  }
  for (let attempt = 1; ; attempt += 1) {
    try {
      renameSync(`${file}.new`, file)
      return
    } catch (error) {
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, getRenamePause(error, attempt))
    }
  }
}

/** Renames; a file that another process holds for a moment is tried again. */
export async function renameWithRetry(from: string, to: string): Promise<void> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      await rename(from, to)
      return
    } catch (error) {
      await sleep(getRenamePause(error, attempt))
    }
  }
}

/** Milliseconds until the next attempt; throws the error when there is none. */
function getRenamePause(error: unknown, attempt: number): number {
  if (attempt === RENAME_ATTEMPTS || !LOCKED_FILE_CODES.includes(getErrorCode(error))) throw error
  return 100 * 2 ** (attempt - 1)
}

/** Makes new names in a folder survive a power cut; Windows does that by itself and has no such call. */
export async function syncFolder(folder: string): Promise<void> {
  if (process.platform === 'win32') return
  const handle = await open(folder, 'r')
  try {
    await handle.sync()
  } finally {
    await handle.close()
  }
}
