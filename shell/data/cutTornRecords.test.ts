/*
 * Builds LevelDB log files byte by byte, runs `cutTornRecords` on them and compares what is left
 * on the disk. Each case joins a beginning that must survive (`kept`) and an end that must go
 * (`torn`) into one file. Where `torn` is empty, the file has to come out unchanged.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createTestEnvironment } from '../testing/createTestEnvironment'
import { cutTornRecords } from './cutTornRecords'
import { getRecordChecksum } from './getRecordChecksum'

const [WHOLE, FIRST, LAST] = [1, 2, 4]
/**
 * Checksum in bytes 0 to 3, length in 4 and 5, type in 6, content from 7 on. The checksum is
 * written last because it covers the type and the content.
 */
const record = (type: number, length: number) => {
  const bytes = Buffer.alloc(7 + length, 0xbb)
  bytes.writeUInt16LE(length, 4)
  bytes[6] = type
  bytes.writeUInt32LE(getRecordChecksum(bytes.subarray(6)))
  return bytes
}
/** The header reached the disk, the content did not. */
const hollow = (bytes: Buffer) => Buffer.from(bytes).fill(0, 7)
/**
 * 507 bytes with its header, which leaves `head` 32,254 bytes of content to end exactly at byte
 * 32,768.
 */
const sale = record(WHOLE, 500)
/** One that fills its block and ends in the next. */
const [head, tail] = [record(FIRST, 32_768 - sale.length - 7), record(LAST, 90)]

/**
 * A hollow record before a sound one stays because the cut falls after the last sound record.
 */
const CASES = [
  { name: 'whole records stay', kept: [sale, head, tail, sale], torn: [] },
  { name: 'a header without its record goes', kept: [sale, sale], torn: [sale.subarray(0, 7)] },
  { name: 'half a header goes', kept: [sale], torn: [sale.subarray(0, 3)] },
  { name: 'a record that stops halfway goes', kept: [sale], torn: [sale.subarray(0, 200)] },
  { name: 'a long record without its end goes with its beginning', kept: [sale], torn: [head] },
  { name: 'room without a record goes', kept: [sale], torn: [Buffer.alloc(4096)] },
  { name: 'records without their content go', kept: [sale], torn: [hollow(sale), hollow(sale)] },
  { name: 'the only record goes when it has no content', kept: [], torn: [hollow(sale)] },
  { name: 'a long record with a hollow piece goes', kept: [sale], torn: [hollow(head), tail] },
  { name: 'nothing sound is given up for a hollow record before it', kept: [hollow(sale), sale], torn: [] },
  { name: 'damage in the middle is left to the browser', kept: [sale, Buffer.alloc(50, 0xff), sale], torn: [] },
]
test.each(CASES)('after a power cut: $name', async ({ kept, torn }) => {
  const environment = createTestEnvironment()
  const folder = path.join(environment.userDataFolder, 'IndexedDB', 'shop.leveldb')
  mkdirSync(folder, { recursive: true })
  // Folder and file name must match the pattern in `cutTornRecords`, or the log would be skipped.
  const file = path.join(folder, '000003.log')
  writeFileSync(file, Buffer.concat([...kept, ...torn]))
  await cutTornRecords(environment)
  expect(readFileSync(file).equals(Buffer.concat(kept))).toBe(true)
})
