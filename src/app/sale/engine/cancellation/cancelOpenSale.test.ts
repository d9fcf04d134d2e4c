import { expect, test } from 'vitest'
import { db } from '@/helper/Database'
import * as status from '@/type/sale'
import { makeLine, makePayment, openTestSale } from '../openTestSale'
import { cancelOpenSale } from './cancelOpenSale'

const CARD = { type: 'credit-card', tefmodel: 'elgin', card_authorization_code: 'A' }
const readCancelledSales = async () =>
  (await db.suspiciousaction.toArray())
    .filter(action => action.actiontype === 'cancel-unfinished-sale')
    .map(action => JSON.parse(action.details))

test('the lines of a cancelled sale are kept for the customer who changes his mind', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine({ idproduct: 'a' })], paymentList: [makePayment({ value: 5 })] })
  // A second press while the first is under way.
  await Promise.all([dispatch(cancelOpenSale(null)), dispatch(cancelOpenSale(null))])
  expect(sale()).toMatchObject({ productList: [], paymentList: [], saleStatus: status.STATUS_WAITING_PRODUCT })
  expect(await readCancelledSales()).toMatchObject([{ productList: [{ idproduct: 'a' }], payments: [{ value: 5 }] }])
})

test('a card that could not be reversed keeps the sale open', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine()], paymentList: [makePayment({ ...CARD, card_nsu: '1' })] })
  await dispatch(cancelOpenSale(null))
  expect(sale().paymentList).toHaveLength(1)
  expect(sale().interactiveError).not.toBe('')
  expect(await readCancelledSales()).toEqual([])
})

test('a charge that belongs to a registered sale is not reversed', async () => {
  const stored = { card_nsu: '1', card_authorization_code: 'A', total_payment: 10, created: new Date() }
  const { dispatch, fill, sale } = await openTestSale({
    records: {
      document: [{ iddocument: 'd', created: new Date(), operation: 'sale', document_number: 3 }],
      documentpayment: [{ iddocumentpayment: 'p', iddocument: 'd', ...stored }],
    },
  })
  await fill({ productList: [makeLine()], paymentList: [makePayment({ ...CARD, card_nsu: '1' })] })
  await dispatch(cancelOpenSale(null))
  expect(sale().productList).toEqual([])
  expect(await readCancelledSales()).toMatchObject([{ tefReversal: 'skipped' }])
})

test('nobody is charged for a discarded sale without the store knowing it', async () => {
  const { dispatch, fill } = await openTestSale({ settings: { general: { saleModel: status.SALEMODEL_SELFCHECKOUT } } })
  await fill({ productList: [makeLine()], paymentList: [makePayment({ ...CARD, card_nsu: '1' })] })
  await dispatch(cancelOpenSale(null, null, { discardWithoutReversal: true }))
  expect(await readCancelledSales()).toMatchObject([{ tefReversal: 'failed', payments: [{ tef_reversal: 'failed' }] }])
})

test('a store that wants reasons gets one before anything is cancelled', async () => {
  const { dispatch, fill, sale } = await openTestSale({ settings: { general: { requireCancelReasonSale: true } } })
  await fill({ productList: [makeLine()] })
  await dispatch(cancelOpenSale(null))
  expect(sale()).toMatchObject({ saleStatus: status.STATUS_CHOOSING_CANCELLATION_REASON, productList: [{}] })
})
