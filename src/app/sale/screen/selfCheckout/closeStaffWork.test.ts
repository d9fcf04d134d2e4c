/*
 * Checks that closing what an attendant left open brings the sale back to a status for the guest.
 * Each case fills a test sale, asks for a permission on top of it and runs closeStaffWork; then
 * neither staff work nor the permission request may be left, and the status and products must be
 * as expected.
 */
import { expect, test } from 'vitest'
import { askPermission } from '@/core/permission/askPermission'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { closeStaffWork, isStaffAtWork } from './closeStaffWork'

const BEFORE_SALE = { saleInitialized: false, productList: [] }
const IN_SALE = { saleInitialized: true, productList: [makeLine()] }

/**
 * The cases before a sale go through resetSaleState, the others keep the sale and change its
 * status. STATUS_WAITING_PAYMENT_METHOD in the last case has no entry in GUEST_STATUSES, so it
 * stays as it is.
 */
const LEFT_OPEN: { name: string; sale: Partial<SceneSaleState>; back: is.SaleStatus }[] = [
  { name: 'the menu', sale: { ...BEFORE_SALE, showingAdminMenu: true }, back: is.STATUS_WAITING_PRODUCT },
  {
    name: 'the sales to cancel',
    sale: { ...BEFORE_SALE, saleStatus: is.STATUS_SEARCHING_DOCUMENT_CANCELATION },
    back: is.STATUS_WAITING_PRODUCT,
  },
  {
    name: 'the question whether to cancel one',
    sale: { ...BEFORE_SALE, saleStatus: is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION },
    back: is.STATUS_WAITING_PRODUCT,
  },
  {
    name: 'a discount on the purchase',
    sale: { ...IN_SALE, saleStatus: is.STATUS_WAITING_SALE_DISCOUNT },
    back: is.STATUS_WAITING_PAYMENT_METHOD,
  },
  {
    name: 'the menu over the payment',
    sale: { ...IN_SALE, showingAdminMenu: true, saleStatus: is.STATUS_WAITING_PAYMENT_METHOD },
    back: is.STATUS_WAITING_PAYMENT_METHOD,
  },
]
test.each(LEFT_OPEN)('$name is closed, and the guest keeps his purchase', async ({ sale: open, back }) => {
  const { dispatch, getState, sale, fill } = await openTestSale({
    settings: { general: { saleModel: is.SALEMODEL_SELFCHECKOUT } },
  })
  await fill(open)
  dispatch(askPermission('*'))
  // Without this, a case that never counted as staff work would pass the check below for nothing.
  expect(isStaffAtWork(getState())).toBe(true)
  await dispatch(closeStaffWork())
  expect([isStaffAtWork(getState()), getState().HelperAskPermission.visible]).toEqual([false, false])
  expect(sale()).toMatchObject({ saleStatus: back, productList: open.saleInitialized ? [expect.anything()] : [] })
})
