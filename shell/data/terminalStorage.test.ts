import { beforeEach, expect, test, vi } from 'vitest'
import { createTestEnvironment } from '../testing/createTestEnvironment'
import { readFiles, writeFiles } from '../testing/files'
import { flushRendererStorageAndWait } from './flushStorage'
import { openTerminalStorage } from './terminalStorage'

/** A disk that notes what is written and can be full. */
const disk = vi.hoisted(() => ({ renames: 0, isFull: false }))
vi.mock('node:fs/promises', async original => {
  const real = await original<typeof import('node:fs/promises')>()
  return {
    ...real,
    rename: async (from: string, to: string) => {
      if (disk.isFull) throw new Error('ENOSPC')
      disk.renames += 1
      return real.rename(from, to)
    },
  }
})

let folder: string
let errors: unknown[]
const open = () => openTerminalStorage(folder, error => errors.push(error))
beforeEach(() => {
  Object.assign(disk, { renames: 0, isFull: false })
  folder = createTestEnvironment().userDataFolder
  errors = []
})

test('after a flush every value is on the disk, and the next start reads it', async () => {
  const storage = open()
  storage.write('settings', '{"a":1}')
  storage.write('com/barra: *?', 'ação')
  storage.write('gone', 'x')
  storage.write('gone', null)
  await storage.flush()
  expect(open().read()).toEqual({ settings: '{"a":1}', 'com/barra: *?': 'ação' })
})

test('while one write is under way only the newest value waits', async () => {
  const storage = open()
  for (let change = 1; change <= 50; change += 1) storage.write('sale', String(change))
  await storage.flush()
  expect(disk.renames).toBe(2)
  expect(open().read()).toEqual({ sale: '50' })
})

test('a value that found the disk full is written by the next flush', async () => {
  const storage = open()
  disk.isFull = true
  storage.write('sale', 'aberta')
  await expect(storage.flush()).rejects.toThrow('ENOSPC')
  expect(errors).toHaveLength(1)
  disk.isFull = false
  await storage.flush()
  expect(open().read()).toEqual({ sale: 'aberta' })
})

test('half a write that a power cut left does not replace the value before it', () => {
  writeFiles(folder, { 'terminal-storage': { 'sale.txt': 'inteira', 'sale.txt.new': 'mei' } })
  expect(open().read()).toEqual({ sale: 'inteira' })
  expect(readFiles(folder)).toEqual({ 'terminal-storage': { 'sale.txt': 'inteira' } })
})

test('a flush that fails holds nobody back: its error is told once, the wait runs', async () => {
  const started = performance.now()
  const heard: unknown[] = []
  const fail = () => {
    throw new Error('ENOSPC')
  }
  await flushRendererStorageAndWait(fail, error => heard.push(error), 100)
  expect(heard).toHaveLength(1)
  expect(performance.now() - started).toBeGreaterThanOrEqual(95)
})
