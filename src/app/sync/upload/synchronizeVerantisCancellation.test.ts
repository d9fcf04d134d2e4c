// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { VerantisTransaction } from '@/type/database'
import { synchronizeVerantisCancellation } from './synchronizeVerantisCancellation'

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal()
})
afterEach(() => terminal.portal.close())

/**
 * The index fixes both the id and the order: record 0 is updated on 1 March and record 10 on 11
 * March. The padding keeps the ids in the same order as text.
 */
function abandoned(index: number, portalTransactionId: string | null) {
  return {
    idverantistransaction: `t${String(index).padStart(2, '0')}`,
    state: 'abandoned',
    operation: 'cancel',
    synchronization: 1,
    updated: new Date(2025, 2, index + 1),
    portalTransactionId,
  } as VerantisTransaction
}

test('a benefit is given back, whatever waits before it without an id', async () => {
  const { portal, db, dispatch } = terminal
  // Ten records fill a normal batch. If those without an id counted, the newer V-1 would not be
  // sent.
  const unknown = Array.from({ length: 10 }, (_, index) => abandoned(index, null))
  await db.verantistransaction.bulkAdd([...unknown, abandoned(10, 'V-1')])
  await dispatch(synchronizeVerantisCancellation())
  const [call] = await portal.calls('/synchronize/verantis')
  expect(call?.fields.verantis).toEqual([{ verantis_transaction_id: 'V-1' }])
  const waiting = db.verantistransaction.where('synchronization').equals(1)
  // Only V-1 has left the queue; the ten others stay at 1 and can go once they have an id.
  expect(await waiting.primaryKeys()).toEqual(unknown.map(({ idverantistransaction }) => idverantistransaction))
})
