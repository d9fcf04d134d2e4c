// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { isSaleCommandRunning } from '@/sale/engine/state/runSaleCommand'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { prepareSavedSale, restoreSavedSale } from './restoreSavedSale'

/**
 * Budgets switched on, for the cases where the shop may work with them.
 */
const BUDGET = { ...DEFAULT_SETTINGS.budget, active: true }

test('a restored sale waits for nobody who is gone', () => {
  // Pairs of the saved status and the one expected. The first two wait for an answer that will not
  // come after a restart, so they go back to the choice of payment. The last two wait for the
  // operator and stay.
  const CASES = [
    [is.STATUS_WAITING_PAYMENT_PROCESSING, is.STATUS_WAITING_PAYMENT_METHOD],
    [is.STATUS_VERIFYING_COVENANT_CPFCNPJ, is.STATUS_WAITING_PAYMENT_METHOD],
    [is.STATUS_WAITING_PAYMENT_VALUE, is.STATUS_WAITING_PAYMENT_VALUE],
    [is.STATUS_CANCELLING_PRODUCT, is.STATUS_CANCELLING_PRODUCT],
  ] as const
  for (const [saleStatus, expected] of CASES) {
    // The flags are set in every case, since they must fall even where the status stays.
    const saved = { saleStatus, loading: true, tefCancelableWaiting: true, showingDocumentFinder: true }
    expect(prepareSavedSale(saved, DEFAULT_SETTINGS)).toMatchObject({
      saleStatus: expected,
      loading: false,
      tefCancelableWaiting: false,
      showingDocumentFinder: false,
    })
  }
})

test('a restored sale with lines stays what it was; an empty one begins as the shop begins', () => {
  const [budget, sale, giveBack] = [is.OPERATION_BUDGET, is.OPERATION_SALE, is.OPERATION_SALE_RETURN] as const
  // The second and third cases have no lines and the same settings, which allow budgets only. The
  // plain sale turns into a budget, but the return stays a return.
  const CASES = [
    { saved: { operation: budget, productList: [makeLine()] }, settings: BUDGET, operation: budget },
    { saved: { operation: sale }, settings: { ...BUDGET, keepOnlyBudgetWorking: true }, operation: budget },
    { saved: { operation: giveBack }, settings: { ...BUDGET, keepOnlyBudgetWorking: true }, operation: giveBack },
  ]
  for (const { saved, settings, operation } of CASES) {
    expect(prepareSavedSale(saved, { ...DEFAULT_SETTINGS, budget: settings }).operation).toBe(operation)
  }
})

// Both statuses are saved as the current and the initial one. Both must be replaced, or the
// terminal would go back to the old beginning after its next sale.
test.each([is.STATUS_WAITING_CONSULT_PRICE, is.STATUS_WAITING_PRESALE_IDENTIFICATOR])(
  'a terminal that began with %s sells once its settings say so',
  async first => {
    const { dispatch, sale } = await openTestSale()
    storage.setItem('lastSceneSaleState', JSON.stringify({ saleStatus: first, initialSaleStatus: first }))
    dispatch(restoreSavedSale())
    await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
    expect(sale().initialSaleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  },
)

test('a shop that sells on comandas only begins with their question, unless the power took an open bill', async () => {
  const { dispatch, sale } = await openTestSale({
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true } },
  })
  // The status saved is the same for any count, so the lines alone decide how the restored sale
  // begins.
  const saveLines = (count: number) => {
    const productList = Array.from({ length: count }, () => makeLine())
    storage.setItem('lastSceneSaleState', JSON.stringify({ saleStatus: is.STATUS_WAITING_PRODUCT, productList }))
  }
  saveLines(2)
  dispatch(restoreSavedSale())
  // No total was saved: the 20 must come from the two restored lines. Status and total are polled
  // together, so the next restore starts from a settled sale.
  await expect.poll(() => [sale().saleStatus, sale().totalFinal]).toEqual([is.STATUS_WAITING_PRODUCT, 20])
  saveLines(0)
  dispatch(restoreSavedSale())
  // Without lines the saved status gives way to the question for a comanda, and the total falls
  // from 20 to 0.
  await expect.poll(() => [sale().saleStatus, sale().totalFinal]).toEqual([is.STATUS_WAITING_PRESALE_IDENTIFICATOR, 0])
})

/**
 * A payment taken in the sale itself. The comanda's case marks the same payment as coming from the
 * presale, and that is what parts 'dropped' from 'undone'.
 */
const OWN = makePayment({ value: 5 })
const COMANDA = { idpresale: 'c', asRead: { lines: [], update: null } }
/**
 * Laid over the usual state below, it replaces the initial status too: this sale began at the list
 * of presales.
 */
const ON_PAD = { selectedPreSale: COMANDA, initialSaleStatus: is.STATUS_LISTING_PRESALES }
// What becomes of an open sale when the terminal starts under a given model. 'continued' keeps its
// line, 'dropped' empties it without a record, and 'undone' empties it and records the
// cancellation, because a payment of its own had been taken.
test.each([
  { name: 'a half-paid one', saleModel: is.SALEMODEL_PRICECHECKER, saved: { paymentList: [OWN] }, becomes: 'undone' },
  { name: 'an unpaid one', saleModel: is.SALEMODEL_PRICECHECKER, saved: {}, becomes: 'dropped' },
  {
    name: 'a comanda',
    saleModel: is.SALEMODEL_PRESALECOLLECTOR,
    saved: { selectedPreSale: COMANDA, paymentList: [{ ...OWN, from_presale: true }] },
    becomes: 'dropped',
  },
  { name: 'a half-paid one', saleModel: is.SALEMODEL_CATEGORIZED, saved: { paymentList: [OWN] }, becomes: 'continued' },
  { name: 'a purchase', saleModel: is.SALEMODEL_SELFCHECKOUT, saved: {}, becomes: 'continued' },
  {
    name: "a table's bill",
    saleModel: is.SALEMODEL_SELFCHECKOUT,
    saved: { selectedPreSale: COMANDA },
    becomes: 'dropped',
  },
  { name: "the pad's comanda", saleModel: is.SALEMODEL_TRADITIONAL, saved: ON_PAD, becomes: 'dropped' },
] as const)('under $saleModel $name is $becomes', async ({ saleModel, saved, becomes }) => {
  const { dispatch, sale, getState } = await openTestSale({ settings: { general: { saleModel } } })
  // One line waiting for its payment with 5 remaining; the fields of each case are spread over it.
  const usual = {
    saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
    initialSaleStatus: is.STATUS_WAITING_PRODUCT,
    productList: [makeLine()],
    totalRemaining: 5,
  }
  storage.setItem('lastSceneSaleState', JSON.stringify({ ...usual, ...saved }))
  dispatch(restoreSavedSale())
  // Undoing a sale can run as a command, so its end is awaited before the lines and the records
  // are read.
  await expect.poll(() => isSaleCommandRunning(getState)).toBe(false)
  await expect.poll(() => sale().productList).toHaveLength(becomes === 'continued' ? 1 : 0)
  const records = (await db.suspiciousaction.toArray()).map(({ actiontype }) => actiontype)
  // Checked in every case, so a sale that was dropped or continued must leave no such record.
  expect(records.includes('cancel-unfinished-sale')).toBe(becomes === 'undone')
  // Once it is a counter again, it begins with a product.
  if (becomes !== 'continued') expect(sale().initialSaleStatus).toBe(sale().saleStatus)
})
