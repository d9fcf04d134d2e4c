import { existsSync, rmSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { type Files, readFiles, writeFiles } from '../testing/files'
import { processRestoreFlag } from './restore'

/** After so many changes on the disk the power is gone: nothing changes any more. */
const power = vi.hoisted(() => ({ changesLeft: Number.POSITIVE_INFINITY, refuse: (_target: string): boolean => false }))
vi.mock('node:fs/promises', async original => {
  const real = await original<typeof import('node:fs/promises')>()
  const guard = <Change extends (...values: never[]) => unknown>(
    change: Change,
    getTarget: (...values: never[]) => unknown,
  ) =>
    (async (...values: never[]) => {
      if (power.changesLeft <= 0 || power.refuse(String(getTarget(...values)))) throw new Error('EIO')
      power.changesLeft -= 1
      return change(...values)
    }) as unknown as Change
  const first = (target: never) => target
  const second = (_source: never, target: never) => target
  return {
    ...real,
    rename: guard(real.rename, second),
    copyFile: guard(real.copyFile, second),
    rm: guard(real.rm, first),
    mkdir: guard(real.mkdir, first),
    open: guard(real.open, first),
  }
})

const SNAPSHOT = 'quenvar-100'
const OLD: Files = { IndexedDB: { CURRENT: 'ontem' }, 'terminal-storage': { sale: 'ontem' }, Preferences: 'ontem' }
const NOW: Files = { IndexedDB: { CURRENT: 'hoje' }, 'terminal-storage': { sale: 'hoje' }, Preferences: 'hoje' }
/** Not in the snapshot, so no restore touches them. */
const OTHERS: Files = { logs: { 'shell.log': 'aberto' }, Cache: { picture: '…' } }

let environment: TestEnvironment
beforeEach(() => {
  power.changesLeft = Number.POSITIVE_INFINITY
  power.refuse = () => false
  environment = createTestEnvironment()
  prepare()
})

function prepare(): void {
  rmSync(environment.userDataFolder, { recursive: true, force: true })
  rmSync(environment.productFolder, { recursive: true, force: true })
  writeFiles(environment.userDataFolder, { ...NOW, ...OTHERS })
  writeFiles(environment.productFolder, { backups: { [SNAPSHOT]: OLD }, '.restore-pending': `${SNAPSHOT}\n` })
}
/**
 * The path of an item of the current data. A disk that refuses it still takes the snapshot's copy, which lies
 * elsewhere.
 */
const placeOf = (name: string) => path.join(environment.userDataFolder, name)
const data = () => readFiles(environment.userDataFolder)
const flags = () => Object.keys(readFiles(environment.productFolder)).filter(name => name !== 'backups')

test('the data of the snapshot take the place of the current ones, and nothing is left over', async () => {
  await processRestoreFlag(environment)
  expect(data()).toEqual({ ...OLD, ...OTHERS })
  expect(flags()).toEqual([])
})

describe('a power cut at any moment of a restore', () => {
  test('loses neither the current data nor the snapshot: the next start has one of them, whole', async () => {
    let isFinished = false
    for (let changes = 0; !isFinished; changes += 1) {
      prepare()
      power.changesLeft = changes
      await processRestoreFlag(environment)
      isFinished = power.changesLeft > 0
      power.changesLeft = Number.POSITIVE_INFINITY
      // The snapshot is gone meanwhile, so that this start cannot simply restore again.
      rmSync(path.join(environment.productFolder, 'backups'), { recursive: true })
      await processRestoreFlag(environment)
      const expected = (data() as typeof NOW).Preferences === 'hoje' ? NOW : OLD
      expect(data(), `after ${changes} changes`).toEqual({ ...expected, ...OTHERS })
    }
  })

  test('is made good by the next start, even when that one is cut off too', async () => {
    for (let first = 1; first < 40; first += 5) {
      for (let second = 0; second < 30; second += 6) {
        prepare()
        for (const changes of [first, second, Number.POSITIVE_INFINITY]) {
          power.changesLeft = changes
          await processRestoreFlag(environment)
        }
        expect(data(), `after ${first} and ${second} changes`).toEqual({ ...OLD, ...OTHERS })
        expect(flags()).toEqual([])
      }
    }
  })
})

test('a promotion that fails at the last item puts the others back; the flag stays for the next start', async () => {
  let refusals = 1
  power.refuse = target => target === placeOf('terminal-storage') && refusals-- > 0
  await processRestoreFlag(environment)
  expect(data()).toEqual({ ...NOW, ...OTHERS })
  expect(readFiles(environment.productFolder)).toMatchObject({
    '.restore-pending': `${SNAPSHOT}\n`,
    '.restore-in-progress': '1',
  })
})

test('what could not be put back is put back at the next start', async () => {
  // "Preferences" is archived, and then neither the new nor the old one takes the name.
  power.refuse = target => target === placeOf('Preferences')
  await processRestoreFlag(environment)
  expect(data()).not.toHaveProperty('Preferences')
  power.refuse = () => false
  rmSync(path.join(environment.productFolder, 'backups'), { recursive: true })
  await processRestoreFlag(environment)
  expect(data()).toEqual({ ...NOW, ...OTHERS })
})

test('after three failed attempts the fourth start gives up and blocks the recovery', async () => {
  power.refuse = target => target.endsWith('terminal-storage')
  for (const attempts of ['1', '2', '3']) {
    await processRestoreFlag(environment)
    expect(readFiles(environment.productFolder)['.restore-in-progress']).toBe(attempts)
  }
  power.refuse = () => false
  await processRestoreFlag(environment)
  expect(data()).toEqual({ ...NOW, ...OTHERS })
  expect(flags()).toEqual(['.recovery-blocked'])
})

const REFUSED = ['quenvar-900', '', '.tmp-backup-100', `../backups/${SNAPSHOT}`, `..\\backups\\${SNAPSHOT}`]
for (const name of REFUSED) {
  test(`a flag that names "${name}" restores nothing and goes, with its marker`, async () => {
    const backups = { '.tmp-backup-100': OLD }
    writeFiles(environment.productFolder, { backups, '.restore-pending': name, '.restore-in-progress': '2' })
    await processRestoreFlag(environment)
    expect(data()).toEqual({ ...NOW, ...OTHERS })
    expect(flags()).toEqual([])
  })
}

test('a marker without a flag goes, or no later start would take its snapshot', async () => {
  rmSync(path.join(environment.productFolder, '.restore-pending'))
  writeFiles(environment.productFolder, { '.restore-in-progress': '1' })
  await processRestoreFlag(environment)
  expect(existsSync(path.join(environment.productFolder, '.restore-in-progress'))).toBe(false)
})
