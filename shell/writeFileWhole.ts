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

/** The same before the window exists, when nothing else has to go on. */
export function writeFileWholeSync(file: string, content: string): void {
  mkdirSync(path.dirname(file), { recursive: true })
  const handle = openSync(`${file}.new`, 'w', 0o600)
  try {
    writeFileSync(handle, content)
    fsyncSync(handle)
  } finally {
    closeSync(handle)
  }
  renameSync(`${file}.new`, file)
}

/** Renames; a file that another process holds for a moment is tried again. */
export async function renameWithRetry(from: string, to: string): Promise<void> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      await rename(from, to)
      return
    } catch (error) {
      if (attempt === RENAME_ATTEMPTS || !LOCKED_FILE_CODES.includes(getErrorCode(error))) throw error
      await sleep(100 * 2 ** (attempt - 1))
    }
  }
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
