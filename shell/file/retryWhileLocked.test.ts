/** What the shell does while a virus scanner holds one of its files. */

import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { openTerminalStorage } from '../data/terminalStorage'
import { answerFiles } from '../machine/fileAnswers'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { readFiles, writeFiles } from '../testing/files'
import { openLog } from './log'

const scanner = vi.hoisted(() => {
  const held = { name: '', refusals: 0 }
  const guard =
    (work: (...values: never[]) => unknown) =>
    (...values: never[]) => {
      const isHeld = String(values[0]).endsWith(held.name) && held.refusals-- > 0
      if (isHeld) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' })
      return work(...values)
    }
  return { guard, hold: (name: string, refusals: number) => Object.assign(held, { name, refusals }) }
})
vi.mock('node:fs', async original => {
  const real = await original<typeof import('node:fs')>()
  const { guard } = scanner
  return {
    ...real,
    readFileSync: guard(real.readFileSync),
    rmSync: guard(real.rmSync),
    renameSync: guard(real.renameSync),
  }
})
vi.mock('node:fs/promises', async original => {
  const real = await original<typeof import('node:fs/promises')>()
  return { ...real, rm: scanner.guard(real.rm) }
})

let environment: TestEnvironment
const openStorage = () => openTerminalStorage(environment.userDataFolder, environment.log.warn)
beforeEach(() => {
  scanner.hold('', 0)
  environment = createTestEnvironment()
  writeFiles(environment.userDataFolder, { 'terminal-storage': { 'sale.txt': 'aberta', 'sale.txt.new': 'mei' } })
})

test('a stored value that is held for a moment is read, and later removed', async () => {
  scanner.hold('sale.txt', 2)
  const storage = openStorage()
  expect(storage.read()).toEqual({ sale: 'aberta' })
  scanner.hold('sale.txt', 2)
  storage.write('sale', null)
  await storage.flush()
  expect(readFiles(environment.userDataFolder)).toEqual({ 'terminal-storage': {} })
})

test('a stored value that stays held never passes for a missing one', () => {
  scanner.hold('sale.txt', Infinity)
  expect(openStorage).toThrow('EBUSY')
})

test('a leftover that stays held does not stop the start', () => {
  scanner.hold('.new', Infinity)
  expect(openStorage().read()).toEqual({ sale: 'aberta' })
  expect(environment.lines).toEqual(['Error: EBUSY'])
})

for (const { refusals, files } of [
  { refusals: 2, files: ['shell.log', 'shell.log.old'] },
  { refusals: Infinity, files: ['shell.log'] },
]) {
  test(`a full log that is refused ${refusals} times does not stop the start`, () => {
    writeFiles(environment.productFolder, { 'shell.log': 'x'.repeat(5_000_001) })
    scanner.hold('shell.log', refusals)
    openLog(path.join(environment.productFolder, 'shell.log')).info('aberto')
    scanner.hold('', 0)
    expect(Object.keys(readFiles(environment.productFolder))).toEqual(files)
  })
}

test('a file that is held for a moment is deleted', async () => {
  writeFiles(environment.productFolder, { 'IntPos.001': '' })
  scanner.hold('IntPos.001', 2)
  expect(await answerFiles(environment).delete_file({ path: 'IntPos.001' }, createTestPage().page)).toBe(true)
})
