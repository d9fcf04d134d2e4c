import { expect, test } from 'vitest'
import { askPermission } from '@/core/permission/askPermission'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { findAbsence } from './useAbsence'

const PRODUCT = is.STATUS_WAITING_PRODUCT
const PAYMENT = is.STATUS_WAITING_PAYMENT_METHOD
const SEARCHING = is.STATUS_SEARCHING_DOCUMENT_CANCELATION
const PURCHASE = { saleInitialized: true, productList: [makeLine()] }

/** Leaves a station as it is for as long as it waits. */
async function leave(saleModel: is.SaleModel, left: Partial<SceneSaleState>, isAsked = false) {
  const station = await openTestSale({ settings: { general: { saleModel } } })
  await station.fill(left)
  if (isAsked) station.dispatch(askPermission('*'))
  const absence = findAbsence(station.getState())
  await station.dispatch(absence?.leave() ?? (() => undefined))
  return { ...station, absence }
}

const STAFF_WORK: [string, is.SaleModel, Partial<SceneSaleState>, back: is.SaleStatus][] = [
  ['the menu', is.SALEMODEL_CATALOG, { showingAdminMenu: true }, PRODUCT],
  ['the menu at the scale', is.SALEMODEL_SELFSERVICESCALE, { showingAdminMenu: true }, PRODUCT],
  ['its password', is.SALEMODEL_SELFCHECKOUT, { askingAdminPassword: true }, PRODUCT],
  ['a search for sales', is.SALEMODEL_SELFCHECKOUT, { saleStatus: SEARCHING }, PRODUCT],
  ["another guest's receipt", is.SALEMODEL_CATALOG, { saleStatus: is.STATUS_WAITING_SCREEN_PRINTER }, PRODUCT],
  [
    'the question whether to cancel a sale',
    is.SALEMODEL_SELFCHECKOUT,
    { saleStatus: is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION },
    PRODUCT,
  ],
  [
    'a discount on the purchase',
    is.SALEMODEL_SELFCHECKOUT,
    { ...PURCHASE, saleStatus: is.STATUS_WAITING_SALE_DISCOUNT },
    PAYMENT,
  ],
  [
    'the menu over the payment',
    is.SALEMODEL_SELFCHECKOUT,
    { ...PURCHASE, showingAdminMenu: true, saleStatus: PAYMENT },
    PAYMENT,
  ],
]
test.each(STAFF_WORK)(
  '%s is closed for the next guest, and a purchase goes on',
  async (_name, saleModel, left, back) => {
    const { getState, sale } = await leave(saleModel, left)
    expect(sale()).toMatchObject({ saleStatus: back, showingAdminMenu: false, askingAdminPassword: false })
    expect(sale().productList).toHaveLength(left.productList?.length ?? 0)
    expect(findAbsence(getState())).toBeUndefined()
  },
)

test.each([
  [is.SALEMODEL_PRICECHECKER, false, false],
  [is.SALEMODEL_CATALOG, true, false],
  [is.SALEMODEL_SELFCHECKOUT, false, false],
  [is.SALEMODEL_TRADITIONAL, false, true],
] as const)(
  'at %s, in a sale: %s, the question who opens the menu still stands: %s',
  async (saleModel, saleInitialized, isThere) => {
    const { getState } = await leave(saleModel, { saleInitialized }, true)
    expect(getState().HelperAskPermission.visible).toBe(isThere)
  },
)

test('a guest waits for the attendant whom he called as long as his purchase may stand', async () => {
  const { absence } = await leave(is.SALEMODEL_SELFCHECKOUT, PURCHASE, true)
  expect(absence?.seconds).toBe('secondsToCancelSaleWithProducts')
})

test.each<[string, Partial<SceneSaleState>]>([
  ['holds money', { paymentList: [makePayment()] }],
  ['is being paid', { saleStatus: PAYMENT }],
  ['waits for the scale', { saleStatus: is.STATUS_SECURITY_BALANCE_GRACE }],
])('a purchase that %s is not abandoned', async (_name, fields) => {
  const { sale } = await leave(is.SALEMODEL_SELFCHECKOUT, { ...PURCHASE, ...fields })
  expect(sale().productList).toHaveLength(1)
})
