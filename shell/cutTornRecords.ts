import { readdir, readFile, truncate } from 'node:fs/promises'
import path from 'node:path'
import type { Environment } from './environment'
import { getMessage } from './log'
import { syncFile } from './soundSnapshot'

/** The browser's database writes records into blocks; a record that does not fit goes on in the next block. */
const BLOCK_SIZE = 32_768
/** Checksum, length, type. */
const HEADER_SIZE = 7
const WHOLE_RECORD = 1
const LAST_PIECE = 4

/**
 * Cuts off what a power cut left half written at the end of the database's logs. The browser would go on writing behind
 * it, find a damaged record in the middle at the start after the next, and delete the whole database. Never throws.
 */
export async function cutTornRecords({ userDataFolder, log }: Environment): Promise<void> {
  const folder = path.join(userDataFolder, 'IndexedDB')
  const files = await readdir(folder, { recursive: true }).catch(() => [])
  for (const name of files.filter(name => /\.leveldb[\\/](MANIFEST-\d+|\d+\.log)$/.test(name))) {
    const file = path.join(folder, name)
    try {
      const records = await readFile(file)
      const length = getWholeLength(records)
      if (length === records.length) continue
      await truncate(file, length)
      await syncFile(file)
      log.warn(`[DATABASE] Registro incompleto retirado do fim de ${name}: ${records.length - length} bytes`)
    } catch (error) {
      log.error(`[DATABASE] ${name} não foi conferido:`, getMessage(error))
    }
  }
}

/** Where the last whole record ends; all of it when nothing is torn, or when the damage is not at the end. */
export function getWholeLength(records: Buffer): number {
  let position = 0
  let wholeLength = 0
  while (position < records.length) {
    const leftInBlock = BLOCK_SIZE - (position % BLOCK_SIZE)
    if (leftInBlock < HEADER_SIZE) {
      position += leftInBlock
      continue
    }
    if (position + HEADER_SIZE > records.length) return wholeLength
    const length = records.readUInt16LE(position + 4)
    const type = records[position + 6] ?? 0
    const end = position + HEADER_SIZE + length
    if (type < WHOLE_RECORD || type > LAST_PIECE || HEADER_SIZE + length > leftInBlock) {
      // Some disks had made room for a record that never came.
      const isEmpty = records.subarray(position).every(byte => byte === 0)
      return isEmpty ? wholeLength : records.length
    }
    if (end > records.length) return wholeLength
    position = end
    if (type === WHOLE_RECORD || type === LAST_PIECE) wholeLength = end
  }
  const endsWithinRecord = records.length - wholeLength >= HEADER_SIZE
  return endsWithinRecord ? wholeLength : records.length
}
