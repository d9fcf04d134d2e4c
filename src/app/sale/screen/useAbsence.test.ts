/*
 * Checks what is closed when a guest walks away, and what must stay. No test waits for the clock:
 * each puts a station into a state, asks findAbsence which absence is open there and dispatches
 * its `leave` at once. The store then shows whether the purchase, the prompts and the dialogs are
 * gone. Where nothing counts as left, a thunk that does nothing is dispatched instead, so the same
 * steps also prove that a purchase is kept.
 */
import { expect, test } from 'vitest'
import { askPermission } from '@/core/permission/askPermission'
import { showAlert } from '@/core/slices/dialogQueue'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { setLoading } from '@/core/veil/setLoading'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord } from '@/type/database'
import type { FoundDocument, SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { findAbsence } from './useAbsence'

const PRODUCT = is.STATUS_WAITING_PRODUCT
const PAYMENT = is.STATUS_WAITING_PAYMENT_METHOD
/**
 * The least that counts as shopping with goods: a sale that has begun and holds an active line,
 * without payments.
 */
const PURCHASE = { saleInitialized: true, productList: [makeLine()] }
/** What the staff chose in its search. */
const documentToCancel = { iddocument: 'sale' } as FoundDocument
/**
 * The status alone makes this an open question; documentToCancel by itself does not, as a case
 * further down shows.
 */
const CANCELLATION = { saleStatus: is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION, documentToCancel } as const

const SOLD = {
  iddocument: 'sold',
  document_number: 4,
  operation: 'sale',
  status: 'active',
  total_document: 10,
} as DocumentRecord
/**
 * Tied to SOLD by returned_iddocument, which is what makes the cancellation of SOLD ask once more
 * in the last test.
 */
const RETURNED = {
  ...SOLD,
  iddocument: 'back',
  operation: 'sale-return',
  returned_iddocument: 'sold',
} as DocumentRecord

/** Leaves a station as it is for as long as it waits. */
async function leave(saleModel: is.SaleModel, left: Partial<SceneSaleState>) {
  const station = await openTestSale({ settings: { general: { saleModel } } })
  await station.fill(left)
  // The limit in seconds plays no part here: an absence is left even where its setting is empty
  // and the clock would never run.
  await station.dispatch(findAbsence(station.getState())?.leave() ?? (() => undefined))
  return station
}

// The cases follow the order of ABSENCES, where the first open entry decides. The staff's and the
// receipt's screens are closed at a catalog as well, while a purchase is given up only at a
// self-checkout.
test.each<[string, is.SaleModel, Partial<SceneSaleState>]>([
  ["the staff's password", is.SALEMODEL_SELFCHECKOUT, { askingAdminPassword: true }],
  ["the staff's menu", is.SALEMODEL_SELFCHECKOUT, { showingAdminMenu: true }],
  ['a search for sales', is.SALEMODEL_SELFCHECKOUT, { saleStatus: is.STATUS_SEARCHING_DOCUMENT_CANCELATION }],
  ['the question whether one is cancelled', is.SALEMODEL_SELFCHECKOUT, CANCELLATION],
  ['its reason', is.SALEMODEL_CATALOG, { documentToCancel, saleStatus: is.STATUS_CHOOSING_CANCELLATION_REASON }],
  [
    "a stranger's exchange coupon",
    is.SALEMODEL_SELFCHECKOUT,
    { saleStatus: is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT },
  ],
  ["a stranger's withdrawal ticket", is.SALEMODEL_SELFCHECKOUT, { saleStatus: is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT }],
  ["another guest's receipt", is.SALEMODEL_CATALOG, { saleStatus: is.STATUS_WAITING_SCREEN_PRINTER }],
  ['a purchase', is.SALEMODEL_SELFCHECKOUT, PURCHASE],
])('%s is closed for the next guest', async (_name, saleModel, left) => {
  const { getState, sale } = await leave(saleModel, left)
  const closed = { askingAdminPassword: false, showingAdminMenu: false }
  expect(sale()).toMatchObject({ saleStatus: PRODUCT, productList: [], ...closed })
  // Leaving once is enough: no entry further down the list is open afterwards.
  expect(findAbsence(getState())).toBeUndefined()
})

// Each case fails one condition of isShopping: no payments, no payment status, no weighing. In the
// third, the document left over from the search must not count as a question that is still open.
test.each<[string, Partial<SceneSaleState>]>([
  ['holds money', { paymentList: [makePayment()] }],
  ['is being paid', { saleStatus: PAYMENT }],
  ['is being paid after the staff thought better of a cancellation', { saleStatus: PAYMENT, documentToCancel }],
  ['waits for the scale', { saleStatus: is.STATUS_SECURITY_BALANCE_GRACE }],
])('a purchase that %s is not abandoned', async (_name, fields) => {
  const { sale } = await leave(is.SALEMODEL_SELFCHECKOUT, { ...PURCHASE, ...fields })
  expect(sale().productList).toHaveLength(1)
})

// `seconds` tells which absence won: 60 is the prompt's own, the setting's name that of the cart.
// The prompt steps in only where nothing else has a limit. A cart with 90 seconds therefore goes
// together with its prompt, while one without a limit keeps its line and loses the prompt alone.
test.each<[string, is.SaleModel, Partial<SceneSaleState>, limit: number | null, seconds: unknown, lines: number]>([
  ['at the price checker', is.SALEMODEL_PRICECHECKER, {}, null, 60, 0],
  ['before a purchase', is.SALEMODEL_SELFCHECKOUT, {}, 90, 60, 0],
  ['over a cart that may stand for ever', is.SALEMODEL_SELFCHECKOUT, PURCHASE, null, 60, 1],
  ['over one that is dropped', is.SALEMODEL_SELFCHECKOUT, PURCHASE, 90, 'secondsToCancelSaleWithProducts', 0],
  ['at the payment', is.SALEMODEL_SELFCHECKOUT, { ...PURCHASE, saleStatus: PAYMENT }, 90, 60, 1],
])(
  'a question for a password that a guest leaves keeps nobody from buying: %s',
  async (_name, saleModel, left, secondsToCancelSaleWithProducts, seconds, lines) => {
    const settings = { general: { saleModel, secondsToCancelSaleWithProducts } }
    const { dispatch, fill, getState, sale } = await openTestSale({ settings })
    await fill(left)
    // As behind an unknown product, where the sale must not go on.
    const askUntilGranted = () => dispatch(askPermission('*', undefined, lines === 0 ? askUntilGranted : undefined))
    // With no lines expected at the end, a refusal opens the prompt again, so cancelling it would
    // not be enough to get rid of it.
    askUntilGranted()
    const absence = findAbsence(getState())
    await dispatch(absence?.leave() ?? (() => undefined))
    expect(absence?.seconds).toBe(seconds)
    expect(getState().HelperAskPermission.visible).toBe(false)
    expect(sale().productList).toHaveLength(lines)
  },
)

// The first half leaves a search whose keypad is open; the second returns to the cancellation
// question, now under the veil.
test('a search takes its keypad along, and a cancellation that is under way ends', async () => {
  const { dispatch, getState } = await leave(is.SALEMODEL_SELFCHECKOUT, {})
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_SEARCHING_DOCUMENT_CANCELATION }))
  dispatch(valueGetterShow({ title: 'Número' }))
  await dispatch(findAbsence(getState())?.leave() ?? (() => undefined))
  expect(getState().HelperValueGetter.visible).toBe(false)

  dispatch(updateSaleReducer(CANCELLATION))
  // The veil means that the answer was yes and the work is running. Leaving now would reset the
  // sale in the middle of it, so no absence may be found.
  dispatch(setLoading(true))
  expect(findAbsence(getState())).toBeUndefined()
})

// Both dialogs wait in one queue, the question in front. abandonSale takes out only those marked
// belongsToSale, so the notice moves up instead of vanishing with it.
test.each<is.SaleModel>([is.SALEMODEL_CATALOG, is.SALEMODEL_SELFCHECKOUT])(
  'nobody is asked any more whether a sale is cancelled in spite of its return, but a notice behind that stays: %s',
  async saleModel => {
    const { dispatch, getState } = await openTestSale({
      settings: { general: { saleModel } },
      records: { document: [SOLD, RETURNED] },
    })
    await dispatch(cancelFinishedDocument(SOLD, null))
    dispatch(showAlert('Pedido não impresso'))
    // The alert is given no title, so its text stands in for one.
    const titles = () => getState().HelperDialog.dialogs.map(({ title, text }) => title ?? text)
    expect(titles()).toEqual(['Venda com devolução', 'Pedido não impresso'])
    await dispatch(findAbsence(getState())?.leave() ?? (() => undefined))
    expect(titles()).toEqual(['Pedido não impresso'])
  },
)
