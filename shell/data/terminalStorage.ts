import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import { retryWhileLocked, retryWhileLockedSync } from '../file/retryWhileLocked'
import { getErrorCode, syncFolder, writeFileWhole } from '../file/writeFileWhole'

/** In the user-data folder, so that snapshots carry it beside the local database. */
export const STORAGE_FOLDER = 'terminal-storage'
const ENDING = '.txt'
const RETRY_MS = 5_000

export type TerminalStorage = {
  read: () => Record<string, string>
  /** `keep`: so many first characters of the old value stay before the new ones. */
  write: (key: string, value: string | null, keep?: number) => void
  /** Completes when every value written so far is on the disk. */
  flush: () => Promise<void>
}

/** The application's local storage: one file a key, each replaced whole and synced. */
export function openTerminalStorage(userDataFolder: string, onError: (error: unknown) => void): TerminalStorage {
  const folder = path.join(userDataFolder, STORAGE_FOLDER)
  const values = readValues(folder, onError)
  const running = new Map<string, Promise<void>>()
  /** Keys whose newest value waits for its turn; while one write is under way only the newest value counts. */
  const changed = new Set<string>()

  const save = async (key: string) => {
    changed.delete(key)
    const value = values.get(key)
    const file = path.join(folder, getFileName(key))
    try {
      if (value === undefined) await removeForGood(file)
      else await writeFileWhole(file, value)
    } catch (error) {
      changed.add(key)
      throw error
    }
  }
  const saveUntilDone = async (key: string) => {
    try {
      while (changed.has(key)) await save(key)
    } finally {
      running.delete(key)
    }
  }
  const start = (key: string) => {
    const saving = saveUntilDone(key)
    running.set(key, saving)
    saving.catch(error => {
      onError(error)
      setTimeout(() => changed.has(key) && !running.has(key) && start(key), RETRY_MS).unref()
    })
  }

  return {
    read: () => Object.fromEntries(values),
    write: (key, value, keep = 0) => {
      if (value === null) values.delete(key)
      else values.set(key, (values.get(key) ?? '').slice(0, keep) + value)
      changed.add(key)
      if (!running.has(key)) start(key)
    },
    flush: async () => {
      for (const key of changed) if (!running.has(key)) start(key)
      await Promise.all(running.values())
    },
  }
}

/** Of the signs that Windows refuses in a name, the star is the one that an address may keep. */
function getFileName(key: string): string {
  return `${encodeURIComponent(key).replaceAll('*', '%2A')}${ENDING}`
}

/** A removal that a power cut undid would bring a finished sale back. */
async function removeForGood(file: string): Promise<void> {
  await retryWhileLocked(() => rm(file, { force: true }))
  await syncFolder(path.dirname(file))
}

function readValues(folder: string, onError: (error: unknown) => void): Map<string, string> {
  const values = new Map<string, string>()
  for (const name of listNames(folder)) {
    const file = path.join(folder, name)
    if (name.endsWith(ENDING)) {
      const value = retryWhileLockedSync(() => readFileSync(file, 'utf8'))
      values.set(decodeURIComponent(name.slice(0, -ENDING.length)), value)
    } else {
      removeLeftover(file, onError)
    }
  }
  return values
}

/** The half of a write that a power cut ended. The value before it is whole, so the start goes on in any case. */
function removeLeftover(file: string, onError: (error: unknown) => void): void {
  try {
    retryWhileLockedSync(() => rmSync(file, { recursive: true, force: true }))
  } catch (error) {
    onError(error)
  }
}

function listNames(folder: string): string[] {
  try {
    return retryWhileLockedSync(() => readdirSync(folder))
  } catch (error) {
    // Only a first start has no values; a folder that cannot be read must not look like one.
    if (getErrorCode(error) === 'ENOENT') return []
    throw error
  }
}
