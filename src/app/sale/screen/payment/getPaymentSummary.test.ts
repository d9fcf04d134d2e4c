/*
 * Pins down how an excess is split when a discount of 5 leaves a sale overpaid. Each case fills a
 * test sale with one line and its payments, then looks up the summary rows by their label.
 */
import { expect, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import type { PaymentMethodRecord } from '@/type/database'
import { getPaymentSummary } from './getPaymentSummary'

const CASH = { idpaymentmethod: 'cash', allowchange: 1 } as PaymentMethodRecord
/**
 * Only `allowchange` tells the two methods apart here: money can be handed back for cash but not
 * for debit.
 */
const DEBIT = { idpaymentmethod: 'debit', allowchange: 0 } as PaymentMethodRecord
const debit = (value: number) => makePayment({ idpaymentmethod: 'debit', name: 'Débito', value })
test.each([
  { name: 'a card is charged anew', payments: [debit(8)], change: undefined, overcharged: 3 },
  { name: 'cash goes back', payments: [makePayment({ value: 8 })], change: 3, overcharged: undefined },
  {
    name: 'cash that earned a discount is charged anew, too',
    payments: [makePayment({ value: 8, paymentmethod_discount: 1 })],
    overcharged: 3,
  },
  { name: 'of both, the cash goes back', payments: [debit(4), makePayment({ value: 4 })], change: 3 },
  { name: 'of both, each has its part', payments: [debit(6), makePayment({ value: 2 })], change: 2, overcharged: 1 },
])('a discount after the payment leaves too much paid: $name', async ({ payments, change, overcharged }) => {
  const { fill, sale } = await openTestSale()
  await fill({
    productList: [makeLine({ total_discount: 5, unit_discount: 5 })],
    paymentList: payments,
    paymentMethodList: [CASH, DEBIT],
  })
  const rows = getPaymentSummary(sale())
  // A row that is left out is found as undefined, so a case without a figure expects no such row.
  expect(rows.find(({ label }) => label === 'Total de troco')?.value).toBe(change)
  expect(rows.find(({ label }) => label === 'Cobrado a mais')?.value).toBe(overcharged)
})
