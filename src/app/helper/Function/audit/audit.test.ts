/*
 * Exercises the audit writer, the queue of sale live events and the sync trigger together, on an
 * in-memory IndexedDB. Before each test a sale attempt is put in storage, live events are switched
 * on, the audit table is emptied and a counting callback takes the trigger's slot. A test then
 * writes records and checks three effects: the stored row, the wake-ups counted and the events
 * queued.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { setSaleLiveEventsEnabled, takeSaleLiveEvents } from '@/sale/state/saleLiveEvents'
import { registerDiscountDenied, registerSuspiciousAction } from './registerSuspiciousAction'
import { fireSyncTrigger, registerSyncTrigger } from './syncTrigger'

const ATTEMPT = { id: 'attempt-1', startedAt: '2026-03-10T12:00:00.000Z' }
const TIE = { sale_attempt_id: ATTEMPT.id, sale_started_at: ATTEMPT.startedAt }

let wakeUps: number
let forget: () => void
beforeEach(async () => {
  storage.clear()
  storage.setItem('saleAttempt', JSON.stringify(ATTEMPT))
  setSaleLiveEventsEnabled(true)
  await db.suspiciousaction.clear()
  wakeUps = 0
  forget = registerSyncTrigger(() => {
    wakeUps += 1
  })
})
afterEach(() => {
  // The slot belongs to the module, so a callback left in it would go on counting in the next
  // test.
  forget()
  setSaleLiveEventsEnabled(false)
})

// The attempt is added only to an object that is neither an array, nor has an iddocument, nor goes
// with a document-bound action. A string is stored as it is: '[1]' parses back to [1].
test.each([
  ['apply-discount-item', { value: 1 }, { value: 1, ...TIE }],
  ['reprint-document', { iduserpermission: '1' }, { iduserpermission: '1' }],
  ['cancel-payment', { iddocument: 'd1' }, { iddocument: 'd1' }],
  ['cancel-payment', '[1]', [1]],
])('%s with %j is stored as %j', async (action, details, stored) => {
  const id = await registerSuspiciousAction(action, details)
  const record = await db.suspiciousaction.get(id)
  expect(record).toMatchObject({ actiontype: action, synchronization: 1 })
  expect(JSON.parse(record?.details ?? '')).toEqual(stored)
  expect(wakeUps).toBe(1)
})

test('a record that is held wakes nobody', async () => {
  const id = await registerSuspiciousAction('cashier-label-weight-release', {}, false)
  expect((await db.suspiciousaction.get(id))?.synchronization).toBe(0)
  expect(wakeUps).toBe(0)
})

test('only the end of a sale in progress is announced, once', async () => {
  await registerSuspiciousAction('cancel-product', {})
  // Holding the audit record doesn't hold the announcement, which is queued before the row is
  // written. The third call finds no attempt, so one event is left.
  await registerSuspiciousAction('cancel-unfinished-sale', {}, false)
  storage.removeItem('saleAttempt')
  await registerSuspiciousAction('cancel-unfinished-sale', {})
  const events = takeSaleLiveEvents(10)
  expect(events).toMatchObject([{ event_type: 'sale_cancelled', sale_attempt_id: ATTEMPT.id }])
})

test('the act goes on when nothing could be stored', async () => {
  const circular: Record<string, unknown> = {}
  // JSON.stringify throws on a cycle. The writer catches that and still answers the id, which it
  // made before trying.
  circular.self = circular
  expect(await registerSuspiciousAction('cancel-product', circular)).toMatch(/^[0-9a-f-]{36}$/)
  expect(await db.suspiciousaction.count()).toBe(0)
})

test('a refused discount tells what the operator may grant', async () => {
  const refuse = async () => {
    const record = await db.suspiciousaction.get(await registerDiscountDenied('limite-percentual', { scope: 'item' }))
    return JSON.parse(record?.details ?? '')
  }
  expect(await refuse()).toMatchObject({ reason: 'limite-percentual', operatorPermissions: null, scope: 'item' })
  // The discount permission for the document and the maximum percentage are absent here, so they
  // come out as false and null rather than missing.
  storage.setItem('loggedUser', JSON.stringify({ iduser: 'u1', can_apply_discount_item: 1 }))
  expect((await refuse()).operatorPermissions).toEqual({
    can_apply_discount_item: true,
    can_apply_discount_document: false,
    max_discount_percent: null,
  })
})

test('the slot of the sender keeps the last one that came', () => {
  const calls: string[] = []
  const forgetA = registerSyncTrigger(() => calls.push('a'))
  const forgetB = registerSyncTrigger(() => {
    calls.push('b')
    throw new Error('falhou')
  })
  // B holds the slot by now, so A's remover must leave it alone. The first firing reaches B, whose
  // error is swallowed; the second finds the slot empty.
  forgetA()
  fireSyncTrigger()
  forgetB()
  fireSyncTrigger()
  expect(calls).toEqual(['b'])
})
