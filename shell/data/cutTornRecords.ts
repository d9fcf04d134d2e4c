import { readdir, readFile, truncate } from 'node:fs/promises'
import path from 'node:path'
import type { Environment } from '../environment'
import { getMessage } from '../file/log'
import { getRecordChecksum } from './getRecordChecksum'
import { syncFile } from './soundSnapshot'

/** The browser's database writes records into blocks; a record that does not fit goes on in the next block. */
const BLOCK_SIZE = 32_768
/** Checksum, length, type. */
const HEADER_SIZE = 7
const TYPE_OFFSET = 6
const WHOLE_RECORD = 1
const LAST_PIECE = 4

type LoggedRecord = { pieces: Buffer[]; end: number }

/**
 * Cuts off what a power cut left half written at the end of the database's logs: for one record whose checksum does not
 * match, the browser deletes the whole database. Only LevelDB needs this: SQLite drops such an end by itself, so its
 * files are left alone. Never throws.
 */
export async function cutTornRecords({ userDataFolder, log }: Environment): Promise<void> {
  const folder = path.join(userDataFolder, 'IndexedDB')
  const files = await readdir(folder, { recursive: true }).catch(() => [])
  for (const name of files.filter(name => /\.leveldb[\\/](MANIFEST-\d+|\d+\.log)$/.test(name))) {
    const file = path.join(folder, name)
    try {
      const bytes = await readFile(file)
      const length = getSoundLength(bytes)
      if (length === bytes.length) continue
      await truncate(file, length)
      await syncFile(file)
      log.warn(`[DATABASE] Registro incompleto retirado do fim de ${name}: ${bytes.length - length} bytes`)
    } catch (error) {
      log.error(`[DATABASE] ${name} não foi conferido:`, getMessage(error))
    }
  }
}

/** Where the last sound record ends; all of it when the damage is not at the end. */
function getSoundLength(bytes: Buffer): number {
  const records = findRecords(bytes)
  if (!records) return bytes.length
  return records.findLast(({ pieces }) => pieces.every(isSound))?.end ?? 0
}

const isSound = (piece: Buffer) => piece.readUInt32LE(0) === getRecordChecksum(piece.subarray(TYPE_OFFSET))

/** The records that have all their pieces; null when something else stands among them. */
function findRecords(bytes: Buffer): LoggedRecord[] | null {
  const records: LoggedRecord[] = []
  let pieces: Buffer[] = []
  let position = 0
  while (position + HEADER_SIZE <= bytes.length) {
    const leftInBlock = BLOCK_SIZE - (position % BLOCK_SIZE)
    if (leftInBlock < HEADER_SIZE) {
      position += leftInBlock
      continue
    }
    const size = HEADER_SIZE + bytes.readUInt16LE(position + 4)
    const type = bytes.readUInt8(position + TYPE_OFFSET)
    if (type < WHOLE_RECORD || type > LAST_PIECE || size > leftInBlock) {
      // A disk may have made room for a record that never came: zeros up to the end of the file.
      const isEmpty = bytes.subarray(position).every(byte => byte === 0)
      return isEmpty ? records : null
    }
    const end = position + size
    if (end > bytes.length) break
    pieces.push(bytes.subarray(position, end))
    if (type === WHOLE_RECORD || type === LAST_PIECE) {
      records.push({ pieces, end })
      pieces = []
    }
    position = end
  }
  return records
}
