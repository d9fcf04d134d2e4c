// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { PreSaleRecord } from '@/type/database'
import { hurry, openTestTerminal } from '../openTestTerminal'
import { reconcileOfflinePresales } from './reconcileOfflinePresales'

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal()
  await terminal.db.presale.bulkAdd(
    ['1', '2', '3'].map(
      idpresale =>
        ({ idpresale, identificator: idpresale, reconcileStatus: 1, consumedByDocument: 'doc' }) as PreSaleRecord,
    ),
  )
})
afterEach(() => terminal.portal.close())

const remaining = () => terminal.db.presale.toCollection().primaryKeys()

test('a presale that is gone there, or refused, does not hold back the others', async () => {
  const path = '/presale/reconcile'
  const time = '2025-03-10 14:05:09'
  await terminal.portal.script({ path, status: 404 })
  await terminal.portal.script({ path, status: 409, message: 'Comanda reaberta' })
  await terminal.portal.script({ path, body: { time, outcome: 'closed' } })
  await terminal.dispatch(reconcileOfflinePresales())
  expect(await remaining()).toEqual(['2'])
  const audits = await terminal.db.suspiciousaction.toArray()
  expect(audits.map(({ details }) => JSON.parse(details).outcome).sort()).toEqual(['closed', 'not_found'])
})

test('without an answer all wait for the next pass', async () => {
  await terminal.portal.script({ path: '/presale/reconcile', times: 5, drop: true })
  const stopHurrying = hurry()
  await terminal.dispatch(reconcileOfflinePresales())
  stopHurrying()
  expect(await remaining()).toHaveLength(3)
})
