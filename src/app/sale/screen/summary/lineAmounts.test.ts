/*
 * Checks the amounts of single lines and of combos against sums worked out by hand.
 */
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { getComboAmounts, getLineAmounts } from './lineAmounts'

// The line is 2 x 10 - 2 x 1 = 18, and its surcharge 2 x 3 less the fee of 2 = 4. The combo adds
// both and the other line: 18 + 4 + 5 = 27.
test("a line's total leaves its surcharge out, a combo's takes it in; the delivery fee is nobody's", () => {
  const line = makeLine({ quantity: 2, price: 10, unit_discount: 1, unit_surcharge: 3, prorated_delivery_fee: 2 })
  expect(getLineAmounts(line)).toMatchObject({ discount: 2, surcharge: 4, total: 18 })
  expect(getComboAmounts([line, makeLine({ price: 5 })])).toMatchObject({ total: 27 })
})

// 72 - 26.44 = 45.56: the 6 of the VIP discount lie within the 26.44.
test('a line that comes with its promotion, given back or loaded again, costs what was paid; its VIP part counts once', () => {
  const line = makeLine({ quantity: 6, price: 12, total_promotion: 26.44, total_vip_discount: 6 })
  expect(getLineAmounts(line)).toMatchObject({ vipDiscount: 6, total: 45.56 })
  expect(getComboAmounts([line])).toMatchObject({ total: 45.56 })
})
