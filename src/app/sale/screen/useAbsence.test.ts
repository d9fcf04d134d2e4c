import { expect, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { findAbsence } from './useAbsence'

const PRODUCT = is.STATUS_WAITING_PRODUCT
const PAYMENT = is.STATUS_WAITING_PAYMENT_METHOD
const PURCHASE = { saleInitialized: true, productList: [makeLine()] }

/** Leaves a station as it is for as long as it waits. */
async function leave(saleModel: is.SaleModel, left: Partial<SceneSaleState>) {
  const station = await openTestSale({ settings: { general: { saleModel } } })
  await station.fill(left)
  await station.dispatch(findAbsence(station.getState())?.leave() ?? (() => undefined))
  return station
}

test.each<[string, is.SaleModel, Partial<SceneSaleState>]>([
  ["the staff's password", is.SALEMODEL_SELFCHECKOUT, { askingAdminPassword: true }],
  ["the staff's menu", is.SALEMODEL_SELFCHECKOUT, { showingAdminMenu: true }],
  ['a search for sales', is.SALEMODEL_SELFCHECKOUT, { saleStatus: is.STATUS_SEARCHING_DOCUMENT_CANCELATION }],
  ["another guest's receipt", is.SALEMODEL_CATALOG, { saleStatus: is.STATUS_WAITING_SCREEN_PRINTER }],
  ['a purchase', is.SALEMODEL_SELFCHECKOUT, PURCHASE],
])('%s is closed for the next guest', async (_name, saleModel, left) => {
  const { getState, sale } = await leave(saleModel, left)
  const closed = { askingAdminPassword: false, showingAdminMenu: false }
  expect(sale()).toMatchObject({ saleStatus: PRODUCT, productList: [], ...closed })
  expect(findAbsence(getState())).toBeUndefined()
})

test.each<[string, Partial<SceneSaleState>]>([
  ['holds money', { paymentList: [makePayment()] }],
  ['is being paid', { saleStatus: PAYMENT }],
  ['waits for the scale', { saleStatus: is.STATUS_SECURITY_BALANCE_GRACE }],
])('a purchase that %s is not abandoned', async (_name, fields) => {
  const { sale } = await leave(is.SALEMODEL_SELFCHECKOUT, { ...PURCHASE, ...fields })
  expect(sale().productList).toHaveLength(1)
})
