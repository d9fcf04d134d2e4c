/*
 * Builds database logs from hand-made records, appends a torn end, and expects the clean-up to
 * leave exactly the kept bytes.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { cutTornRecords } from './cutTornRecords'
import { createTestEnvironment } from './testing/createTestEnvironment'

const [WHOLE, FIRST, LAST] = [1, 2, 4]
/**
 * The first four bytes are filler, since the checksum is not verified; the length sits at 4 and
 * the type at 6.
 */
const record = (type: number, length: number) => {
  const header = Buffer.alloc(7, 0xaa)
  header.writeUInt16LE(length, 4)
  header[6] = type
  return Buffer.concat([header, Buffer.alloc(length, 0xbb)])
}
/**
 * Takes 507 bytes with its header. The long record's first piece then carries 32,254 bytes and
 * ends exactly at 32,768, provided one sale precedes it.
 */
const sale = record(WHOLE, 500)
/** One that fills its block and ends in the next. */
const long = [record(FIRST, 32_768 - sale.length - 7), record(LAST, 90)]

/**
 * A first piece alone does not move the cut, so it goes too. Zeros up to the end count as torn,
 * while 0xff is an invalid type that leaves the file untouched.
 */
const CASES = [
  { name: 'whole records stay', kept: [sale, ...long, sale], torn: [] },
  { name: 'a header without its record goes', kept: [sale, sale], torn: [sale.subarray(0, 7)] },
  { name: 'half a header goes', kept: [sale], torn: [sale.subarray(0, 3)] },
  { name: 'a record that stops halfway goes', kept: [sale], torn: [sale.subarray(0, 200)] },
  { name: 'a long record without its end goes with its beginning', kept: [sale], torn: [long[0]] },
  { name: 'room without a record goes', kept: [sale], torn: [Buffer.alloc(4096)] },
  { name: 'damage in the middle is left to the browser', kept: [sale, Buffer.alloc(50, 0xff), sale], torn: [] },
]
test.each(CASES)('after a power cut: $name', async ({ kept, torn }) => {
  const environment = createTestEnvironment()
  // The clean-up picks files by name: a numbered log directly inside a folder ending in .leveldb.
  const folder = path.join(environment.userDataFolder, 'IndexedDB', 'shop.leveldb')
  mkdirSync(folder, { recursive: true })
  const file = path.join(folder, '000003.log')
  writeFileSync(file, Buffer.concat([...kept, ...torn]))
  await cutTornRecords(environment)
  expect(readFileSync(file).equals(Buffer.concat(kept))).toBe(true)
})
