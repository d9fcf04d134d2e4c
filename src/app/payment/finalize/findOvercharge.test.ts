/*
 * Checks how much findOvercharge says was charged beyond a total of 5 and can't go back as change,
 * for several mixes of debit and cash.
 */
import { expect, test } from 'vitest'
import { makePayment } from '@/sale/engine/openTestSale'
import type { PaymentMethodRecord } from '@/type/database'
import { OPERATION_SALE } from '@/type/sale'
import { findOvercharge } from './findOvercharge'

const CASH = { idpaymentmethod: 'cash', allowchange: 1 } as PaymentMethodRecord
const DEBIT = { idpaymentmethod: 'debit', allowchange: 0 } as PaymentMethodRecord
const debit = (value: number) => makePayment({ idpaymentmethod: 'debit', name: 'Débito', value })
// Only payments that give no change count against the total: debit 6 with cash 2 leaves 600 - 500
// = 100 cents, while debit 4 with cash 4 stays under 500.
test.each([
  { name: 'a card is charged anew', paymentList: [debit(8)], cents: 300 },
  { name: 'cash goes back', paymentList: [makePayment({ value: 8 })], cents: undefined },
  {
    name: 'cash that earned a discount is charged anew, too',
    paymentList: [makePayment({ value: 8, paymentmethod_discount: 1 })],
    cents: 300,
  },
  { name: 'of both, the cash goes back', paymentList: [debit(4), makePayment({ value: 4 })], cents: undefined },
  { name: 'of both, each has its part', paymentList: [debit(6), makePayment({ value: 2 })], cents: 100 },
])('a discount after the payment leaves too much paid: $name', ({ paymentList, cents }) => {
  const sale = { operation: OPERATION_SALE, paymentList, totalFinal: 5 } as const
  // The optional chain turns a null result into undefined, which the rows without an overcharge
  // expect.
  expect(findOvercharge(sale, [CASH, DEBIT])?.cents).toBe(cents)
})
