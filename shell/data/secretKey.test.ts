/*
 * Runs readSecretKey against files in a test key folder. It keeps nothing in memory between calls,
 * so a second call plays the next start and must find its key in `terminal.key`. The last test
 * carries the data mark across such starts.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { answerDataMark } from '../machine/dataMark'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { readFiles, writeFiles } from '../testing/files'
import { readSecretKey } from './secretKey'

const keyFile = ({ keyFolder }: TestEnvironment) => path.join(keyFolder, 'terminal.key')
const onDisk = ({ keyFolder }: TestEnvironment) => JSON.stringify(readFiles(keyFolder))

test('each start finds the same key', () => {
  const environment = createTestEnvironment()
  const key = readSecretKey(environment)
  expect(key).toMatch(/^[0-9a-f]{64}$/)
  expect(readSecretKey(environment)).toBe(key)
})

test.runIf(process.platform === 'win32')('on Windows the key of the disk opens for its user alone', () => {
  const environment = createTestEnvironment()
  const key = 'a1'.repeat(32)
  // Sixty-four hex digits without the seal's prefix already pass as a key, so the first read keeps
  // it and writes it back sealed.
  writeFiles(environment.keyFolder, { 'terminal.key': key })
  expect(readSecretKey(environment)).toBe(key)
  expect(onDisk(environment)).not.toContain(key)
  expect(readSecretKey(environment)).toBe(key)

  // The prefix sends these bytes to be unsealed, which fails; a new random key then replaces them
  // on disk, so the next read returns that same key.
  writeFileSync(keyFile(environment), `windows-user:${Buffer.from('of somebody else').toString('base64')}`)
  const other = readSecretKey(environment)
  expect(other).not.toBe(key)
  expect(readSecretKey(environment)).toBe(other)
})

test('the data mark outlives the start, and a text editor changes nothing in it', async () => {
  const environment = createTestEnvironment()
  const { page } = createTestPage()
  const mark = { signal: 1_700_000_000_000, nextNumber: 12 }
  const open = () => answerDataMark(environment, readSecretKey(environment))
  expect(await open().read_data_mark(undefined, page)).toBeNull()
  await open().write_data_mark(mark, page)
  expect(await open().read_data_mark(undefined, page)).toEqual(mark)
  expect(onDisk(environment)).not.toContain('1700000000000')
  // Readable JSON with the right fields must still count as no mark at all.
  writeFileSync(path.join(environment.keyFolder, 'data.mark'), JSON.stringify({ ...mark, signal: 1 }))
  expect(await open().read_data_mark(undefined, page)).toBeNull()
})
