import { existsSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { readFiles, writeFiles } from '../testing/files'
import { cleanupOldBackups, getBackupDir, isSnapshotWhole, listSnapshots, performBackup } from './backup'
import { keepSnapshots } from './recovery'
import { readSoundSnapshot } from './soundSnapshot'

/** Decides over each copied file: an error code makes that copy fail. Notes what a power cut can't take any more. */
const disk = vi.hoisted(() => ({
  refuse: (_file: string): string | undefined => undefined,
  synced: new Set<string>(),
}))
vi.mock('node:fs/promises', async original => {
  const real = await original<typeof import('node:fs/promises')>()
  return {
    ...real,
    copyFile: async (...copy: Parameters<typeof real.copyFile>) => {
      const code = disk.refuse(String(copy[0]))
      if (code) throw Object.assign(new Error(code), { code })
      return real.copyFile(...copy)
    },
    open: async (...file: Parameters<typeof real.open>) => {
      const handle = await real.open(...file)
      const sync = handle.sync.bind(handle)
      handle.sync = () => sync().then(() => void disk.synced.add(String(file[0])))
      return handle
    },
  }
})

const DATA = {
  IndexedDB: { CURRENT: 'MANIFEST-1', '000003.log': 'vendas' },
  'terminal-storage': { 'settings.txt': '{}' },
  Cache: { big: 'x' },
  logs: { 'shell.log': '' },
}
let environment: TestEnvironment
let backups: string
beforeEach(() => {
  disk.refuse = () => undefined
  environment = createTestEnvironment()
  backups = getBackupDir(environment)
  writeFiles(environment.userDataFolder, DATA)
})

const addSnapshots = (...names: string[]) =>
  writeFiles(backups, Object.fromEntries(names.map(name => [name, { IndexedDB: { CURRENT: name } }])))
const snapshots = () => readdirSync(backups).sort()

test('a snapshot holds the data without caches and open logs; names count at the top level only', async () => {
  writeFiles(environment.userDataFolder, { IndexedDB: { Cache: { kept: 'sim' } } })
  await performBackup(environment, 'boot')
  expect(readFiles(path.join(backups, `quenvar-${environment.time}`))).toEqual({
    IndexedDB: { ...DATA.IndexedDB, Cache: { kept: 'sim' } },
    'terminal-storage': DATA['terminal-storage'],
  })
})

test('one snapshot and its predecessor stay; what an interrupted copy left goes', async () => {
  addSnapshots('quenvar-100', 'quenvar-200', 'quenvar-velho', '.tmp-backup-300')
  await performBackup(environment, 'shutdown')
  expect(snapshots()).toEqual(['quenvar-1700000000000', 'quenvar-200'])
})

test('while the application runs, what may be a copy in progress stays', async () => {
  const [old, young] = [600_001, 599_999].map(age => `.tmp-backup-${environment.time - age}`)
  addSnapshots(old, young)
  await keepSnapshots(environment).answers.take_snapshot(undefined, createTestPage().page)
  expect(snapshots()).toEqual([young, `quenvar-${environment.time}`])
})

test('a full disk leaves one old snapshot and no half a new one', async () => {
  addSnapshots('quenvar-100', 'quenvar-200')
  disk.refuse = file => (file.endsWith('000003.log') ? 'ENOSPC' : undefined)
  await performBackup(environment, 'boot')
  expect(snapshots()).toEqual(['quenvar-200'])
  expect(environment.lines.at(-1)).toBe('[BACKUP] (boot) Falha ao copiar (possivel disco cheio): ENOSPC')
})

test('a locked file is left out and the snapshot is made', async () => {
  disk.refuse = file => (file.endsWith('settings.txt') ? 'EBUSY' : undefined)
  await performBackup(environment, 'shutdown')
  const [snapshot = ''] = snapshots()
  expect(readFiles(path.join(backups, snapshot))).toEqual({
    IndexedDB: DATA.IndexedDB,
    'terminal-storage': {},
    '.incomplete': path.join('terminal-storage', 'settings.txt'),
  })
})

for (const { locked, isSound } of [
  { locked: '000003.log', isSound: false },
  { locked: 'settings.txt', isSound: false },
  { locked: 'LOCK', isSound: true },
  { locked: 'Cookies', isSound: true },
]) {
  test(`snapshots without a locked ${locked} are ${isSound ? '' : 'never '}marked sound`, async () => {
    writeFiles(environment.userDataFolder, { IndexedDB: { LOCK: '' }, Cookies: '' })
    disk.refuse = file => (path.basename(file) === locked ? 'EBUSY' : undefined)
    const run = keepSnapshots(environment)
    await run.takeBootSnapshot()
    await run.answers.mark_database_sound({ sound: true }, createTestPage().page)
    environment.time += 1
    await run.takeShutdownSnapshot()
    expect(snapshots()).toHaveLength(2)
    const newest = `quenvar-${environment.time}`
    expect(readSoundSnapshot(environment)).toBe(isSound ? newest : null)
    expect(disk.synced.has(path.join(backups, newest, 'IndexedDB', '000003.log'))).toBe(isSound)
  })
}

test('a whole snapshot outlives newer incomplete ones, and is the one that a recovery takes', async () => {
  addSnapshots('quenvar-100')
  disk.refuse = file => (file.endsWith('.log') ? 'EBUSY' : undefined)
  for (const trigger of ['boot', 'shutdown'] as const) {
    await performBackup(environment, trigger)
    environment.time += 1
  }
  const chosen = await keepSnapshots(environment).answers.get_recovery_snapshot(undefined, createTestPage().page)
  expect(chosen?.name).toBe('quenvar-100')
})

for (const { name, restarts, isWhole } of [
  { name: 'once is copied again', restarts: 1, isWhole: true },
  { name: 'under both copies gives an incomplete snapshot', restarts: 2, isWhole: false },
]) {
  test(`a SQLite database that begins a new log ${name}`, async () => {
    const write = (generation: number) =>
      writeFiles(environment.userDataFolder, {
        IndexedDB: { DB: `${generation}`, 'DB-wal': `${generation}`.repeat(40) },
      })
    let generation = 0
    write(generation)
    disk.refuse = file => void (file.endsWith('-wal') && generation < restarts && write(++generation))
    const snapshot = (await performBackup(environment, 'boot'))?.path ?? ''
    expect(isSnapshotWhole(snapshot)).toBe(isWhole)
    expect(readFiles(snapshot).IndexedDB).toMatchObject({ DB: '1' })
  })
}

test('a file that the running database replaced under the copy is found by a second one', async () => {
  let refusals = 1
  disk.refuse = file => (file.endsWith('.log') && refusals-- > 0 ? 'ENOENT' : undefined)
  await performBackup(environment, 'boot')
  expect(readFiles(path.join(backups, snapshots()[0] ?? ''))).toMatchObject({ IndexedDB: DATA.IndexedDB })
})

test('an unchanged table is shared with the snapshot before, and outlives it and the data', async () => {
  const database = path.join(environment.userDataFolder, 'IndexedDB')
  const tableOf = (snapshot: string, name: string) => statSync(path.join(backups, snapshot, 'IndexedDB', name)).ino
  writeFiles(database, { '000005.ldb': 'catálogo', '000006.ldb': 'vendas' })
  await performBackup(environment, 'boot')
  environment.time += 1
  writeFiles(database, { '000006.ldb': 'VENDAS' })
  utimesSync(path.join(database, '000006.ldb'), 1, 1)
  await performBackup(environment, 'shutdown')

  const [first = '', second = ''] = snapshots()
  expect(tableOf(second, '000005.ldb')).toBe(tableOf(first, '000005.ldb'))
  expect(tableOf(second, '000005.ldb')).not.toBe(statSync(path.join(database, '000005.ldb')).ino)
  writeFiles(database, { '000005.ldb': 'quebrado' })
  rmSync(path.join(backups, first), { recursive: true })
  expect(readFiles(path.join(backups, second)).IndexedDB).toMatchObject({
    '000005.ldb': 'catálogo',
    '000006.ldb': 'VENDAS',
  })
})

for (const flag of ['.recovery-pending', '.recovery-blocked', '.restore-pending', '.restore-in-progress']) {
  test(`with ${flag} the boot snapshot waits, the shutdown snapshot does not`, async () => {
    writeFiles(environment.productFolder, { [flag]: '1' })
    await performBackup(environment, 'boot')
    expect(existsSync(backups)).toBe(false)
    await performBackup(environment, 'shutdown')
    expect(snapshots()).toHaveLength(1)
  })
}

test('off Windows nothing is copied', async () => {
  environment.platform = 'linux'
  await performBackup(environment, 'boot')
  expect(existsSync(backups)).toBe(false)
})

test('retention deletes others before the snapshot that is known to be sound', async () => {
  addSnapshots('quenvar-100', 'quenvar-200', 'quenvar-300')
  writeFiles(environment.productFolder, { '.sound-snapshot': 'quenvar-100' })
  await cleanupOldBackups(environment, 2)
  expect(snapshots()).toEqual(['quenvar-100', 'quenvar-300'])
  await cleanupOldBackups(environment, 1)
  expect(snapshots()).toEqual(['quenvar-100'])
})

test('only snapshots with a local database can be restored', async () => {
  addSnapshots('quenvar-100', 'quenvar-200', '.tmp-backup-900')
  writeFiles(backups, { 'quenvar-800': { 'terminal-storage': {} } })
  expect((await listSnapshots(environment)).map(({ name }) => name)).toEqual(['quenvar-200', 'quenvar-100'])
})
