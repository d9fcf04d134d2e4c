import { open, readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { LOCKED_FILE_CODES } from '../file/retryWhileLocked'
import { getErrorCode } from '../file/writeFileWhole'

export const SQLITE_LOG_ENDING = '-wal'
const HEADER_SIZE = 32

/**
 * A text that changes whenever a SQLite database below this folder begins its log anew. The copy of a database in use
 * is whole only together with the log that it had when the copy began.
 */
export async function readLogGenerations(folder: string): Promise<string> {
  const names = await readdir(folder, { recursive: true }).catch(() => [])
  const logs = names.filter(name => name.endsWith(SQLITE_LOG_ENDING)).sort()
  return (await Promise.all(logs.map(name => readGeneration(path.join(folder, name))))).join()
}

/** Each beginning draws new random numbers for the header; an empty log has none, so the database's time stands in. */
async function readGeneration(log: string): Promise<string> {
  try {
    const handle = await open(log, 'r')
    const { buffer, bytesRead } = await handle
      .read(Buffer.alloc(HEADER_SIZE), 0, HEADER_SIZE, 0)
      .finally(() => handle.close())
    if (bytesRead === HEADER_SIZE) return buffer.toString('hex')
    return String((await stat(log.slice(0, -SQLITE_LOG_ENDING.length))).mtimeMs)
  } catch (error) {
    // The copy leaves that file out too, and knows it.
    if (LOCKED_FILE_CODES.includes(getErrorCode(error))) return 'locked'
    throw error
  }
}
