/*
 * Runs watchTable on a tablet fixed to table 40 and changes the table at a test Portal as a waiter
 * or cashier would. The refresh interval is faked and pushed on by polling, so many refreshes pass
 * without real waiting. Most tests sit down first, which starts the watch and waits for the
 * presale, then order, change the table and poll until the sale shows it. Product 101 costs 4.5
 * and the waiter's coffee 5.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { PRESALE_REFRESH_MS } from '@/order/portal/listPreSales'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { makeLine } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import { SALEMODEL_CATALOG, STATUS_WAITING_PRODUCT, STATUS_WAITING_PRODUCT_COMPLEMENTS } from '@/type/sale'
import { requestTableService } from './callWaiter'
import { watchTable } from './watchTable'

const COFFEE = makeLine({ idproduct: 'coffee', price: 5 })

async function openTablet() {
  const tablet = await openCounter({
    settings: {
      general: { saleModel: SALEMODEL_CATALOG, accumulateProductQuantity: true },
      presale: { active: true, fixedPresaleIdentificator: '40' },
    },
  })
  const { portal, dispatch, sale } = tablet
  // Only the interval is faked. Timeouts stay real, so the polling of expect and a delayed Portal
  // answer still move on. This must come before watchTable, which sets its interval when it
  // starts.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const findTable = async () => (await portal.records('presale')).find(row => row.identificator === '40') ?? {}
  /** Lets refresh after refresh pass until the tablet shows this. */
  const refreshUntil = <Value>(read: () => Value) =>
    expect.poll(() => {
      // A tick only starts a look, whose answer arrives later, so the value read next may still be
      // the old one and a later attempt sees the change. Ticks during a look are dropped by
      // watchTable.
      vi.advanceTimersByTime(PRESALE_REFRESH_MS)
      return read()
    })
  return {
    ...tablet,
    findTable,
    refreshUntil,
    async sitDown() {
      // watchTable answers its own stop function, which ends the interval and the subscription
      // after the test.
      onTestFinished(watchTable(tablet))
      await refreshUntil(() => sale().selectedPreSale?.identificator).toBe('40')
    },
    orderCan: () => dispatch(searchProductByCode('101')),
    /** What a waiter or the cashier does elsewhere. */
    async changeTable(fields: object) {
      await portal.records('presale', [{ ...(await findTable()), ...fields, update: crypto.randomUUID() }])
    },
  }
}

test("a waiter's coffee joins the bill, under what the guests have not sent", async () => {
  const { sitDown, orderCan, changeTable, refreshUntil, dispatch, sale, findTable } = await openTablet()
  await sitDown()
  await orderCan()
  await dispatch(requestTableService('service', 1))
  await orderCan()
  await changeTable({ products: [...((await findTable()).products as object[]), COFFEE] })
  // The sent can of 4.5, the coffee of 5 and the unsent can of 4.5 make 14. Lines from the Portal
  // come first and unsent ones after them, hence the order checked below.
  await refreshUntil(() => sale().totalFinal).toBe(14)
  expect(sale().productList.map(line => line.idproduct)).toEqual(['lata', 'coffee', 'lata'])
})

test('a save that a waiter overtook is made again without a dialog; then the table closes and calls once', async () => {
  const { sitDown, orderCan, changeTable, dispatch, getState, portal, findTable } = await openTablet()
  await sitDown()
  await orderCan()
  // The Portal now holds only the coffee, while the can is still unsent. The expected bill joins
  // both, 5 + 4.5 = 9.5, and the waiter's note must survive the second save.
  await changeTable({ products: [COFFEE], note: 'Sem gelo' })
  // Both requests start before either has ended, as with a double tap, and a single call is
  // expected.
  await Promise.all([dispatch(requestTableService('payment', 2)), dispatch(requestTableService('payment', 2))])
  expect(getState().HelperDialog.dialogs).toEqual([])
  expect(await findTable()).toMatchObject({ totalpresale: 9.5, status: 'closed', note: 'Sem gelo' })
  expect(await portal.calls('/presale/service-request')).toMatchObject([{ fields: { total: '9.5', peoplecount: '2' } }])

  const writes = (await portal.calls('/presale/update')).length
  await dispatch(requestTableService('payment', 2))
  expect(await portal.calls('/presale/update')).toHaveLength(writes)
})

test('what the guests have sent stays at their table when the sale of the tablet is given up', async () => {
  const { sitDown, orderCan, dispatch, findTable } = await openTablet()
  await sitDown()
  await orderCan()
  await dispatch(requestTableService('service', 1))
  // Ends the sale on the tablet only; the 4.5 already sent must remain in the Portal's record.
  await dispatch(cancelOpenSale(null))
  expect(await findTable()).toMatchObject({ totalpresale: 4.5 })
})

test('the table follows the cashier: closed, open again, billed', async () => {
  const { sitDown, orderCan, changeTable, refreshUntil, sale, portal } = await openTablet()
  await sitDown()
  await orderCan()
  const { idpresale } = sale().selectedPreSale ?? {}
  // The can was never sent, so closing takes it off the bill into the held lines, and opening
  // again puts it back. That is why one line is expected further down.
  for (const status of ['closed', 'open']) {
    await changeTable({ status })
    await refreshUntil(() => sale().selectedPreSale?.status).toBe(status)
  }
  // Two answers without a list must count as failed readings, not as a table that is gone, which
  // would empty the sale.
  await portal.script({ path: '/presale/list', times: 2, body: { data: {} } })
  const asked = (await portal.calls('/presale/list')).length
  // More than two further requests means that at least one look came after both bad answers.
  await refreshUntil(async () => (await portal.calls('/presale/list')).length).toBeGreaterThan(asked + 2)
  expect(sale().productList).toHaveLength(1)

  await changeTable({ presaletype: 'billed' })
  // Between the reset and the next opening there is no presale. The old id stands in for it then,
  // so the poll goes on until a new presale is there.
  await refreshUntil(() => sale().selectedPreSale?.idpresale ?? idpresale).not.toBe(idpresale)
  expect(sale().productList).toEqual([])
})

test('what was never sent is on no closed bill, and still there when the cashier opens the table again', async () => {
  const { sitDown, orderCan, changeTable, refreshUntil, dispatch, sale, portal } = await openTablet()
  await sitDown()
  await orderCan()
  await dispatch(requestTableService('service', 1))
  await orderCan()
  await changeTable({ status: 'closed' })
  await refreshUntil(() => sale().selectedPreSale?.status).toBe('closed')
  // Of the two cans only the sent one stays on the closed bill: 4.5 and one line, not 9 and two.
  expect([sale().totalFinal, sale().productList.length]).toEqual([4.5, 1])
  await dispatch(requestTableService('payment', 1))
  expect((await portal.calls('/presale/service-request')).at(-1)).toMatchObject({ fields: { total: '4.5' } })

  // Opening the table again releases the held can, so the total goes from 4.5 back to 9.
  await changeTable({ status: 'open' })
  await refreshUntil(() => sale().selectedPreSale?.status).toBe('open')
  expect(sale().totalFinal).toBe(9)
})

test('guests who leave with half an item on the screen leave nothing to the next ones', async () => {
  const { sitDown, orderCan, changeTable, refreshUntil, fill, sale } = await openTablet()
  await sitDown()
  await orderCan()
  await fill({ saleStatus: STATUS_WAITING_PRODUCT_COMPLEMENTS })
  await changeTable({ presaletype: 'billed' })
  // Other readings wait until the item is entered, but a table that is gone is taken as soon as no
  // sale command runs, so the sale empties in the middle of the entry.
  await refreshUntil(() => sale().productList.length).toBe(0)
  expect(sale().saleStatus).toBe(STATUS_WAITING_PRODUCT)
})

test('a Portal that is away at the start is tried again, with one dialog in all', async () => {
  const { sitDown, portal, getState } = await openTablet()
  // Three openings fail before one succeeds. watchTable remembers that it has shown the failure,
  // so the later ones only reach the console, and the open dialog does not stop the retries.
  await portal.script({ path: '/presale/insert', times: 3, status: 503 })
  await sitDown()
  expect(getState().HelperDialog.dialogs).toHaveLength(1)
})

test('a sale that begins while the table is being opened gets it at once, without a dialog', async () => {
  const tablet = await openTablet()
  const { portal, dispatch, getState, sale } = tablet
  await portal.script({ path: '/presale/insert', delayMs: 300 })
  onTestFinished(watchTable(tablet))
  // Lets the first look start, so that the sale is reset while the delayed insert is still under
  // way.
  await Promise.resolve()
  await dispatch(resetSaleState())
  // The timer is not advanced here. The look that was overtaken drops its reading and starts
  // another one itself when it ends, so the new sale need not wait for a refresh.
  await expect.poll(() => sale().selectedPreSale?.identificator).toBe('40')
  expect(getState().HelperDialog.dialogs).toEqual([])
})

test('a new number leaves the order with the old table', async () => {
  const { sitDown, orderCan, dispatch, refreshUntil, sale, findTable } = await openTablet()
  await sitDown()
  await orderCan()
  await dispatch(saveSettings({ presale: { fixedPresaleIdentificator: '41' } }))
  // It takes more than one look: the first saves the unsent can to table 40 and resets the sale, a
  // later one opens table 41 with nothing on it.
  await refreshUntil(() => sale().selectedPreSale?.identificator).toBe('41')
  expect([sale().totalFinal, (await findTable()).totalpresale]).toEqual([0, 4.5])
})

test('guests name no price', async () => {
  const { dispatch, sale } = await openTablet()
  await dispatch(searchProductByCode('104'))
  expect(sale()).toMatchObject({ interactiveError: 'Produto indisponível para venda', product: null, productList: [] })
})
