/*
 * Checks moveExcessToChange on a sale of 5.00 that has been paid too much: either cash gives the
 * excess back as change, or the sale is refused and its payments stay as they were.
 */
import { expect, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { moveExcessToChange } from './checkSale'

/**
 * Loaded as payment method records, where only cash may give change.
 */
const METHODS = [
  { idpaymentmethod: 'cash', allowchange: 1 },
  { idpaymentmethod: 'debit', allowchange: 0 },
]
const debit = (value: number) => makePayment({ idpaymentmethod: 'debit', name: 'Débito', value })

// Paying 8 leaves 3 too much. With debit 6 and cash 2, the cash gives up its 2, and the refusal
// names the remaining 1,00 on debit.
test.each([
  { name: 'a card is charged anew', paymentList: [debit(8)], refusal: /R\$ 3,00.*em Débito/ },
  { name: 'cash goes back', paymentList: [makePayment({ value: 8 })], kept: [5] },
  {
    name: 'cash that earned a discount is charged anew, too',
    paymentList: [makePayment({ value: 8, paymentmethod_discount: 1 })],
    refusal: /R\$ 3,00.*em Dinheiro/,
  },
  { name: 'of both, the cash goes back', paymentList: [debit(4), makePayment({ value: 4 })], kept: [4, 1] },
  {
    name: 'of both, each has its part',
    paymentList: [debit(6), makePayment({ value: 2 })],
    refusal: /1,00.*em Débito/,
  },
])('a discount after the payment leaves too much paid: $name', async ({ paymentList, refusal, kept }) => {
  const { dispatch, fill, sale } = await openTestSale({ records: { paymentmethod: METHODS } })
  await fill({ productList: [makeLine({ price: 5 })], paymentList })
  const moving = dispatch(moveExcessToChange())
  if (refusal) await expect(moving).rejects.toThrow(refusal)
  else await moving
  // Without kept, the list must equal the one filled in.
  expect(sale().paymentList.map(({ value }) => value)).toEqual(kept ?? paymentList.map(({ value }) => value))
})
