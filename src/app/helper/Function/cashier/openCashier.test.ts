/*
 * Exercises the lookup of the open cashier, the cash balance and the switch for cashier control,
 * the first two on an in-memory IndexedDB. Records go straight into the tables, which are emptied
 * before each test together with the storage, so nobody is logged in until a test stores a user.
 * What the lookup finds depends on the settings passed as state and on the user given or, failing
 * that, logged in.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, test } from 'vitest'
import { getCashBalance } from '@/cashier/books/getCashBalance'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { getOpenCashierControl, hasOpenCashier, isCashierControlActive } from './openCashier'

const openCashier = (idcashiercontrol: string, iduser: string, hour: number, closed: Date | null = null) => ({
  idcashiercontrol,
  iduser,
  opened: new Date(2026, 2, 10, hour),
  created: new Date(2026, 2, 10, hour),
  closed,
  synchronization: 1,
})

beforeEach(async () => {
  storage.clear()
  await Promise.all([db.cashiercontrol.clear(), db.paymentmethod.clear(), db.cashiercontrolpaymentmethod.clear()])
})

const withOperatorChange = (enableOperatorChange: boolean) => ({
  HelperSettings: { cashier: { enableOperatorChange } },
})

test('each operator has a cashier of their own only where operators change', async () => {
  // Bia's cashier is inserted before Ana's but opened an hour later, so finding Ana's proves the
  // order by opening. Caio's is the oldest of the three, and is passed over because it is closed.
  await db.cashiercontrol.bulkAdd([
    openCashier('of-bia', 'bia', 9),
    openCashier('of-ana', 'ana', 8),
    openCashier('closed', 'caio', 7, new Date()),
  ])
  const find = async (state?: ReturnType<typeof withOperatorChange>, iduser?: string) =>
    (await getOpenCashierControl(state, iduser ? { iduser } : undefined))?.idcashiercontrol
  expect(await find(withOperatorChange(true), 'bia')).toBe('of-bia')
  expect(await find(withOperatorChange(false), 'bia')).toBe('of-ana')
  expect(await find(undefined, 'bia')).toBe('of-ana')
  storage.setItem('loggedUser', JSON.stringify({ iduser: 'bia' }))
  expect(await find(withOperatorChange(true))).toBe('of-bia')
  expect(await hasOpenCashier(withOperatorChange(true), { iduser: 'caio' })).toBe(false)
  // Without a state the user is ignored, so another operator's open cashier is enough.
  expect(await hasOpenCashier(undefined, { iduser: 'caio' })).toBe(true)
})

test('the cash in the drawer is that of the cash methods of the open cashier', async () => {
  expect(await getCashBalance()).toBe(0)
  await db.cashiercontrol.add(openCashier('c1', 'ana', 8))
  const method = (idpaymentmethod: string, change = {}) => ({
    idpaymentmethod,
    name: idpaymentmethod,
    active: 1,
    type: 'cash',
    cashieropen: 1,
    ...change,
  })
  // Only the first two methods count: the others are inactive, not cash, or have cashieropen at 0.
  await db.paymentmethod.bulkAdd([
    method('real'),
    method('dollar'),
    method('old', { active: 0 }),
    method('pix', { type: 'pix' }),
    method('apart', { cashieropen: 0 }),
  ])
  await db.cashiercontrolpaymentmethod.bulkAdd(
    ['real', 'dollar', 'old', 'pix', 'apart'].map(idpaymentmethod => ({
      idcashiercontrolpaymentmethod: idpaymentmethod,
      idcashiercontrol: 'c1',
      idpaymentmethod,
      paymentmethod_name: idpaymentmethod,
      operation: 'open' as const,
      amount: 0.1 + 0.2,
      created: new Date(),
    })),
  )
  expect(await getCashBalance()).toBe(0.6)
})

test('self-service has no cashier', () => {
  const isActive = (saleModel: HelperSettings['general']['saleModel'], active = true) =>
    isCashierControlActive({ HelperSettings: { cashier: { active, activePortal: true }, general: { saleModel } } })
  expect([isActive('SALEMODEL_CATEGORIZED'), isActive('SALEMODEL_CATEGORIZED', false)]).toEqual([true, false])
  // Both switches are on here, so the sale model alone turns the control off.
  expect([isActive('SALEMODEL_SELFCHECKOUT'), isActive('SALEMODEL_SELFSERVICESCALE')]).toEqual([false, false])
})
