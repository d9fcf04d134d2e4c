// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { mirrorPreSaleList } from '@/order/portal/preSaleCache'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { PreSaleRecord } from '@/type/database'
import { reconcileOfflinePresales } from './reconcileOfflinePresales'

/**
 * Replaced before each test; the helpers below read it when called, so they reach the current
 * database. The set of refused presales belongs to the imported module instead, and ids refused in
 * one test stay in it for the following ones.
 */
let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal()
})
afterEach(() => terminal.portal.close())

/**
 * Status 1 is what the reconciliation selects by; the cast allows leaving out the other fields.
 */
const payOffline = (...ids: string[]) =>
  terminal.db.presale.bulkAdd(
    ids.map(
      idpresale =>
        ({
          ...{ idpresale, identificator: idpresale, presaletype: 'default' },
          ...{ reconcileStatus: 1, consumedByDocument: 'doc', productList: [], cachedAt: 0 },
        }) as PreSaleRecord,
    ),
  )
const remaining = () => terminal.db.presale.toCollection().primaryKeys()

test('a presale that is gone there, or refused, does not hold back the others', async () => {
  const path = '/presale/reconcile'
  const time = '2025-03-10 14:05:09'
  await payOffline('1', '2', '3')
  // Presales go out sorted by id, so '1' gets the 404, '2' the 409 and '3' the closing answer. A
  // 404 ends the presale too and is audited as not-found; only the 409 keeps its record.
  await terminal.portal.script({ path, status: 404 })
  await terminal.portal.script({ path, status: 409, message: 'Comanda reaberta' })
  await terminal.portal.script({ path, body: { time, outcome: 'closed' } })
  await terminal.dispatch(reconcileOfflinePresales())
  expect(await remaining()).toEqual(['2'])
  const audits = await terminal.db.suspiciousaction.toArray()
  expect(audits.map(({ details }) => JSON.parse(details).outcome).sort()).toEqual(['closed', 'not-found'])
})

test('one whose items the Portal does not tell is closed all the same', async () => {
  await payOffline('1', '2')
  // The list answer carries a time but no items.
  await terminal.portal.script({ path: '/presale/list', body: { time: '2025-03-10 14:05:09' } })
  await terminal.dispatch(reconcileOfflinePresales())
  expect(await remaining()).toEqual([])
})

test('one that was closed elsewhere as well leaves the list, and is told all the same', async () => {
  await payOffline('1')
  // Pruning against an empty list would drop an ordinary presale; one paid offline must survive
  // it, because the Portal has yet to be told.
  await mirrorPreSaleList([], { presaletype: 'default', prune: true })
  expect(await remaining()).toEqual(['1'])
})

test('ten refused ones leave room for the next', async () => {
  const refused = ['a0', 'a1', 'a2', 'a3', 'a4', 'a5', 'a6', 'a7', 'a8', 'a9']
  await payOffline(...refused, 'b')
  const path = '/presale/reconcile'
  // The first run takes ten of the eleven and uses up the 409 and 500 answers, both of which count
  // as refusals, so 'b' is not reached. In the second run 'b' comes before the refused ones and
  // gets the closing answer; nine of the others then meet a 409 again.
  await terminal.portal.script({ path, times: 5, status: 409, message: 'Comanda reaberta' })
  await terminal.portal.script({ path, times: 5, status: 500 })
  await terminal.portal.script({ path, body: { outcome: 'closed' } })
  await terminal.portal.script({ path, times: 20, status: 409, message: 'Comanda reaberta' })
  await terminal.dispatch(reconcileOfflinePresales())
  expect(await remaining()).toEqual([...refused, 'b'])
  await terminal.dispatch(reconcileOfflinePresales())
  expect(await remaining()).toEqual(refused)
})

test('without an answer all wait for the next pass', async () => {
  await payOffline('1', '2', '3')
  // Only the first request is dropped. An error without an HTTP status ends the run at once; if
  // the loop went on, the later presales could still be answered and leave the table.
  await terminal.portal.script({ path: '/presale/reconcile', drop: true })
  await expect(terminal.dispatch(reconcileOfflinePresales())).rejects.toThrow()
  expect(await remaining()).toHaveLength(3)
})
