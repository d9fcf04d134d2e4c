/*
 * Opens the local database under the conditions a start can meet: none stored yet, an older or
 * newer one, a busy disk, another connection in the way, or a connection closed while in use.
 * Older, newer and blocking databases are prepared through Dexie or the browser's own interface
 * under the same name. Where a test needs a second start, it loads the modules afresh and so gets
 * a new connection object. The last cases check which changes put a sent document back in the
 * queue.
 */
import Dexie from 'dexie'
import { forceCloseDatabase } from 'fake-indexeddb'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { DocumentRecord } from '@/type/database'
import { db } from './database'
import { dbUpdateLastSignal } from './dbUpdateLastSignal'
import { beginOpeningDatabase, dropDatabase, isDatabaseOpen, openDatabase } from './openDatabase'
import { SCHEMA_VERSIONS } from './schema'

beforeEach(dropDatabase)

/**
 * Goes past Dexie and its version check. Versions here are the browser's, ten times those of
 * Dexie; without one, the database opens as it is stored.
 */
const openNative = (version?: number) =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('quenvar', version)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

test('the first start creates the thirty-one tables', async () => {
  expect(await openDatabase()).toEqual({ opened: true, attempts: 1, error: null, errorType: null })
  expect(isDatabaseOpen()).toBe(true)
  expect(db.tables).toHaveLength(31)
  // Dexie multiplies its version by ten: 560 is version 56 of the schema.
  expect(db.backendDB().version).toBe(560)
})

test.each([
  { name: 'of the oldest version', versions: SCHEMA_VERSIONS.slice(0, 1) },
  {
    name: 'of the version before, without the NSU of a payment as an index',
    versions: SCHEMA_VERSIONS.slice(0, -1),
  },
])('a database $name gets what is newer, and keeps its payments', async ({ versions }) => {
  const older = new Dexie('quenvar')
  for (const { version, stores } of versions) {
    // The copy through JSON leaves the shared schema untouched while the index is taken out of it.
    older.version(version).stores(JSON.parse(JSON.stringify(stores).replace(',card_nsu', '')))
  }
  await older.table('documentpayment').add({ iddocumentpayment: '1', card_nsu: '77' })
  older.close()

  vi.resetModules()
  expect(await (await import('./openDatabase')).openDatabase()).toMatchObject({ opened: true })
  const { db: opened } = await import('./database')
  // A query by card_nsu needs the index, so a result shows that it was built over the payment
  // already stored.
  expect(await opened.documentpayment.where({ card_nsu: '77' }).count()).toBe(1)
  expect(opened.backendDB().objectStoreNames).toHaveLength(31)
  opened.close()
})

test('a database written by a newer program is left as it is', async () => {
  await openDatabase()
  db.close()
  // 570 stands for version 57, one more than this program knows.
  const newer = await openNative(570)
  newer.close()

  vi.resetModules()
  const nextStart = await import('./openDatabase')
  // One attempt only: trying again can't make the stored version older.
  expect(await nextStart.openDatabase()).toMatchObject({ opened: false, attempts: 1, errorType: 'version' })
  const stored = await openNative()
  expect(stored.version).toBe(570)
  stored.close()
})

const SECOND = 1_000
const ATTEMPTS = [
  {
    name: 'a busy disk gets three attempts',
    opensAfter: [],
    result: { opened: false, attempts: 3, errorType: 'transient' },
    attemptsAt: [0, 1, 4],
  },
  {
    name: 'a disk that needs half a minute is waited for',
    opensAfter: [30],
    result: { opened: true, attempts: 1, error: null, errorType: null },
    attemptsAt: [0],
  },
]
for (const { name, opensAfter, result, attemptsAt } of ATTEMPTS) {
  test(name, async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
    const start = Date.now()
    const attempts: number[] = []
    // An attempt without a given number of seconds fails at once, with a word that classes it as
    // transient; otherwise it succeeds after that time.
    const open = vi.spyOn(db, 'open').mockImplementation((() => {
      attempts.push((Date.now() - start) / SECOND)
      const [seconds] = opensAfter
      return new Promise((resolve, reject) => {
        if (seconds === undefined) reject(new Error('The file is busy'))
        else setTimeout(resolve, seconds * SECOND)
      })
    }) as never)
    const opening = openDatabase()
    await vi.advanceTimersByTimeAsync(60 * SECOND)
    expect(await opening).toMatchObject(result)
    expect(attempts).toEqual(attemptsAt)
    open.mockRestore()
    vi.useRealTimers()
  })
}

/**
 * After 70 seconds the first attempt has been given up and the second is waiting, which succeeds
 * once the holder closes. After 200 seconds all three have run out.
 */
const HELD = [
  {
    name: 'a database that another program holds for a minute opens at the next attempt',
    seconds: 70,
    result: { opened: true, attempts: 2, error: null, errorType: null },
  },
  {
    name: 'one that the boot gave up on is not taken for a broken one, and does not open behind its back',
    seconds: 200,
    result: { opened: false, attempts: 3, errorType: 'timeout' },
  },
]
for (const { name, seconds, result } of HELD) {
  test(name, async () => {
    // A connection that holds an older version of the database: meanwhile it can't be brought up to date.
    const holder = await openNative(480)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
    const opening = openDatabase()
    for (let second = 0; second < seconds; second++) await vi.advanceTimersByTimeAsync(SECOND)
    vi.useRealTimers()
    holder.close()
    expect(await opening).toMatchObject(result)
    // Real time for an abandoned opening to get its connection now that nothing holds it up. It
    // must not leave the database open after the boot was told that it failed.
    await new Promise(resolve => setTimeout(resolve, 100))
    expect(isDatabaseOpen()).toBe(result.opened)
    // A write shows that the connection can be used, not just that it counts as open.
    if (result.opened) expect(await db.meta.put({ key: 'a', value: 1 })).toBe('a')
  })
}

test('closed by the browser, a database opens again by itself, but never an emptied one', async () => {
  // As at every start: the boot takes over an opening that is under way.
  beginOpeningDatabase()
  expect(await openDatabase()).toMatchObject({ opened: true, attempts: 1 })
  await db.document.add({ iddocument: 'A', synchronization: 1 } as DocumentRecord)
  // Leaves the canary both in the database and in the storage beside it. An emptied database lacks
  // its own, while the storage still tells of earlier data.
  await dbUpdateLastSignal()
  forceCloseDatabase(db.backendDB() as never)
  // Nobody calls openDatabase again here: the query itself has to find the reopened database.
  expect(await db.document.count()).toBe(1)

  // What the browser does with a database that it finds damaged.
  const damaged = db.backendDB()
  // Asked for before the connection is closed, so that the deletion stands in line ahead of the
  // reopening that the close sets off.
  indexedDB.deleteDatabase('quenvar')
  forceCloseDatabase(damaged as never)
  await expect(db.document.count()).rejects.toThrow('dados anteriores')
  // The canary must fail as well: written into an emptied database, it would make the loss look
  // like a sound state.
  await expect(dbUpdateLastSignal()).rejects.toMatchObject({ name: 'DatabaseClosedError' })
})

test('closed on a full disk, it opens again as soon as there is room', async () => {
  await openDatabase()
  await db.document.add({ iddocument: 'A', synchronization: 1 } as DocumentRecord)
  await dbUpdateLastSignal()
  // Each opening now fails as on a full disk, while the stored data stay where they are.
  const open = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('Encountered full disk while opening backing store.', 'QuotaExceededError')
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Gives the real timers back even when an expectation fails before the line that does so.
  onTestFinished(() => void vi.useRealTimers())
  forceCloseDatabase(db.backendDB() as never)
  await vi.advanceTimersByTimeAsync(2 * SECOND)
  await expect(db.document.count()).rejects.toThrow('full disk')
  open.mockRestore()
  // With room again, a later attempt has to come by itself within these five seconds.
  await vi.advanceTimersByTimeAsync(5 * SECOND)
  vi.useRealTimers()
  expect(await db.document.count()).toBe(1)
})

/**
 * Being sent again takes three things together: a new key or XML, no contingency, and a document
 * stored as sent. The second case is stored as waiting, so the 2 that arrives with its key stands.
 */
const CHANGES = [
  { name: 'a new key sends a sent document again', change: { sale_key: 'novo' }, synchronization: 1 },
  {
    name: 'numbers that come with the acceptance do not',
    stored: 1,
    change: { sale_key: 'novo', synchronization: 2 },
    synchronization: 2,
  },
  { name: 'a contingency document stays sent', contingency: 1, change: { sale_key: 'novo' }, synchronization: 2 },
  { name: 'another field changes nothing', change: { customer_email: 'ana@loja.com' }, synchronization: 2 },
]
for (const { name, stored = 2, contingency = 0, change, synchronization } of CHANGES) {
  test(name, async () => {
    await openDatabase()
    await db.document.add({
      iddocument: 'A',
      sale_key: 'velho',
      synchronization: stored,
      contingency,
    } as DocumentRecord)
    await db.document.update('A', change)
    // The expected state comes last, so it overrides the one in the change.
    expect(await db.document.get('A')).toMatchObject({ ...change, synchronization })
  })
}
