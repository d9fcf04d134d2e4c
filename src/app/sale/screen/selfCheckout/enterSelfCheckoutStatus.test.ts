/*
 * Drives enterSelfCheckoutStatus on a test sale that already stands in the status being entered,
 * then looks at the store. One table covers a status without a screen, where payments and a stored
 * document decide the way out; two tests cover the questions about a CPF.
 */
import { expect, test } from 'vitest'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import type { SalePayment } from '@/type/SalePayment'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { enterSelfCheckoutStatus } from './enterSelfCheckoutStatus'

const PIX = [{ type: 'pix', value: 10, received: 10 } as SalePayment]

async function enter(saleStatus: is.SaleStatus, fields: Partial<SceneSaleState> = {}) {
  const counter = await openTestSale({ settings: { general: { saleModel: is.SALEMODEL_SELFCHECKOUT } } })
  await counter.fill({ productList: [makeLine()], saleStatus, ...fields })
  counter.dispatch(enterSelfCheckoutStatus(saleStatus))
  return counter
}

/**
 * The last case has both a payment and idDocument: the stored document is tested first, so the
 * sale is reset instead of going back to the payment.
 */
const CASES: [name: string, sale: Partial<SceneSaleState>, after: object][] = [
  ['the cart', {}, { saleStatus: is.STATUS_WAITING_PRODUCT, totalFinal: 10 }],
  [
    'the payment when money was taken',
    { paymentList: PIX },
    { saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, finalizeFailed: true },
  ],
  ['a new sale only when this one is stored', { paymentList: PIX, idDocument: 'stored' }, { saleInitialized: false }],
]
test.each(CASES)('a status without a screen leads to %s', async (_name, fields, after) => {
  const { sale } = await enter(is.STATUS_MOVING_CASHIER, fields)
  await expect.poll(sale).toMatchObject(after)
})

test("the club's question is asked, not closed", async () => {
  const { getState } = await enter(is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION)
  expect(getState().HelperValueGetter).toMatchObject({ visible: true, title: 'CPF para promoção' })
})

test('a CPF that the way to the payment misses is asked over the cart', async () => {
  const { dispatch, getState, sale } = await enter(is.STATUS_WAITING_CUSTOMER_CPFCNPJ)
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  // The first call only noted the missing CPF and went back to the cart; this second one enters
  // the cart status and finds the note.
  dispatch(enterSelfCheckoutStatus(is.STATUS_WAITING_PRODUCT))
  expect(getState().HelperValueGetter).toMatchObject({ visible: true, title: 'Informe seu CPF' })
})
