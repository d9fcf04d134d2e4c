import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, writeFileSync } from 'node:fs'
import { mkdir, open, rename } from 'node:fs/promises'
import path from 'node:path'
import { retryWhileLocked, retryWhileLockedSync } from './retryWhileLocked'

const IS_WINDOWS = process.platform === 'win32'
/** Windows syncs only what is open for writing; other systems open no folder that way. */
const SYNC_MODE = IS_WINDOWS ? 'r+' : 'r'
const DISK_FAILURES: readonly (string | undefined)[] = ['EIO', 'ENOSPC']

export function getErrorCode(error: unknown): string | undefined {
  return (error as NodeJS.ErrnoException).code
}

/** Replaces a file so that a power cut leaves the old content or the new one, never a part. */
export async function writeFileWhole(file: string, content: string | Uint8Array): Promise<void> {
  await mkdir(path.dirname(file), { recursive: true })
  const handle = await retryWhileLocked(() => open(`${file}.new`, 'w', 0o600))
  try {
    await handle.writeFile(content)
    await handle.sync()
  } finally {
    await handle.close()
  }
  await renameWithRetry(`${file}.new`, file)
  for (const holder of getHoldersOfName(file)) await syncName(holder)
}

/** Replaces a small file that must be there before anything else goes on. */
export function writeFileWholeSync(file: string, content: string): void {
  mkdirSync(path.dirname(file), { recursive: true })
  const handle = retryWhileLockedSync(() => openSync(`${file}.new`, 'w', 0o600))
  try {
    writeFileSync(handle, content)
    fsyncSync(handle)
  } finally {
    closeSync(handle)
  }
  retryWhileLockedSync(() => renameSync(`${file}.new`, file))
  for (const holder of getHoldersOfName(file)) syncNameSync(holder)
}

/** Renames; a file that another process holds for a moment is tried again. */
export function renameWithRetry(from: string, to: string): Promise<void> {
  return retryWhileLocked(() => rename(from, to))
}

/** Makes new and removed names in a folder survive a power cut. */
export function syncFolder(folder: string): Promise<void> {
  return syncName(folder)
}

/** Windows keeps a file's name with the file too, and in its cache until that file is synced. */
function getHoldersOfName(file: string): string[] {
  return IS_WINDOWS ? [file, path.dirname(file)] : [path.dirname(file)]
}

async function syncName(holder: string): Promise<void> {
  try {
    const handle = await open(holder, SYNC_MODE)
    await handle.sync().finally(() => handle.close())
  } catch (error) {
    if (!isRefusal(error)) throw error
  }
}

function syncNameSync(holder: string): void {
  try {
    const handle = openSync(holder, SYNC_MODE)
    try {
      fsyncSync(handle)
    } finally {
      closeSync(handle)
    }
  } catch (error) {
    if (!isRefusal(error)) throw error
  }
}

/** Not every Windows drive syncs a folder, and an IntPos client may have taken its file already: the write stands. */
function isRefusal(error: unknown): boolean {
  return IS_WINDOWS && !DISK_FAILURES.includes(getErrorCode(error))
}
