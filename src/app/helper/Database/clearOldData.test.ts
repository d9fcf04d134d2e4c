/*
 * Runs the clean-up against a real local database, with the clock standing at noon on 31 May 2025.
 * Before each test the storage and the database are emptied and three documents put in: two sent
 * ones on either side of the three-month limit and one unsent from long before. The tests then
 * call the clean-up forced or by itself, and read from the remaining keys and counts what it
 * deleted.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { recordServerTime } from '@/helper/Function/clock/trustedNow'
import { sleep } from '@/helper/Function/sleep'
import type {
  CashierControlRecord,
  DocumentPaymentRecord,
  DocumentProductRecord,
  DocumentRecord,
} from '@/type/database'
import { clearOldData } from './clearOldData'
import { db } from './database'
import { dropDatabase, openDatabase } from './openDatabase'

const noon = (text: string) => new Date(`${text}T12:00:00`)

beforeEach(async () => {
  // Only Date is faked: sleep and the database still need timers that run.
  vi.useFakeTimers({ toFake: ['Date'], now: noon('2025-05-31') })
  storage.clear()
  await dropDatabase()
  await openDatabase()
  const sent = { synchronization: 2 }
  await db.document.bulkAdd([
    { iddocument: 'fevereiro', created: noon('2025-02-27'), ...sent },
    { iddocument: 'março', created: noon('2025-03-01'), ...sent },
    { iddocument: 'não enviado', created: noon('2024-01-01'), synchronization: 1 },
  ] as DocumentRecord[])
  await db.documentproduct.add({ iddocumentproduct: '1', iddocument: 'fevereiro' } as DocumentProductRecord)
  await db.documentpayment.add({ iddocumentpayment: '1', iddocument: 'fevereiro' } as DocumentPaymentRecord)
})
afterEach(() => {
  vi.useRealTimers()
})

const documents = () => db.document.toCollection().primaryKeys()

// The limit is noon on 28 February, so the document of the 27th goes with its line and its
// payment, and that of 1 March stays. The unsent one is older than both, but age alone deletes
// nothing.
test('three months by the calendar: 31 May reaches back to the last day of February', async () => {
  await clearOldData()
  expect(await documents()).toEqual(['março', 'não enviado'])
  expect(await db.documentproduct.count()).toBe(0)
  expect(await db.documentpayment.count()).toBe(0)
})

// The opening on 10 December 2024 lies within the twelve months granted to open cashiers, so it
// becomes the limit for documents in place of 28 February.
test('what an open cashier sold is kept', async () => {
  const opened = noon('2024-12-10')
  await db.cashiercontrol.add({ idcashiercontrol: 'a', created: opened, opened, synchronization: 1 })
  await clearOldData()
  expect(await documents()).toHaveLength(3)
})

/** The Portal tells the time. */
const answer = (time: Date) => recordServerTime(time.toISOString(), Date.now(), Date.now())

test('by itself it waits for the Portal: a month typed wrong into the clock must not empty the history', async () => {
  // Counted from 31 October the limit would be 31 July, and both sent documents would be lost.
  vi.setSystemTime(noon('2025-10-31'))
  const cleaning = clearOldData(false)
  // Time enough for a clean-up that did not wait to show itself.
  await sleep(50)
  expect(await documents()).toHaveLength(3)
  answer(noon('2025-05-31'))
  await cleaning
  expect(await documents()).toEqual(['março', 'não enviado'])
})

test('by itself it runs once a day; a last run in the future does not count', async () => {
  answer(new Date())
  // One minute short of a full day ago, so this call is refused. The later stamp of 10 June gives
  // a negative age, and the run goes ahead.
  storage.setItem('lastClearOldDataAt', String(noon('2025-05-30').getTime() + 60_000))
  await clearOldData(false)
  expect(await documents()).toHaveLength(3)
  storage.setItem('lastClearOldDataAt', String(noon('2025-06-10').getTime()))
  await clearOldData(false)
  expect(await documents()).toHaveLength(2)
})

test('a failure does not stop the other kinds; asked for by the operator, it reaches them at the end', async () => {
  answer(new Date())
  const closed = noon('2025-01-02')
  await db.cashiercontrol.add({
    idcashiercontrol: 'b',
    created: closed,
    opened: closed,
    closed,
    synchronization: 2,
  } as CashierControlRecord)
  // Lines are deleted before payments and documents, so the step fails with the February document
  // still stored. That leaves the second, forced call the same work and the same error.
  const broken = vi.spyOn(db.documentproduct, 'where').mockImplementation(() => {
    throw new Error('índice quebrado')
  })
  await clearOldData(false)
  expect(await db.cashiercontrol.count()).toBe(0)
  await expect(clearOldData()).rejects.toThrow('índice quebrado')
  broken.mockRestore()
})
