/*
 * Pins down the arithmetic of the discount limit: what counts as given away, whose limit applies,
 * and when a change goes beyond it. The cases call the functions directly on built lines, without
 * a store; granted amounts are in cents, while prices and discounts are in reais.
 */
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import {
  calculateGrantedDiscount,
  getMaxDiscountPercent,
  isItemDiscountOverLimit,
  raisesGrantedShare,
} from './discountLimit'

/**
 * Of the discount of 5, the combo accounts for 3, so 2 reais count as the operator's.
 */
const COMBO = { idproductcombo: 'combo', comboDiscount: 3, total_discount: 5 }

const GRANTS = [
  { name: 'a price cut by hand', line: { price: 8, price_before_manual_edit: 10 }, granted: 200, reference: 1000 },
  { name: 'a price raised by hand', line: { price: 12, price_before_manual_edit: 10 }, granted: 0, reference: 1200 },
  {
    name: "an operator's discount on a cut price",
    line: { price: 8, price_before_manual_edit: 10, total_discount: 1 },
    granted: 300,
    reference: 1000,
  },
  { name: 'only what comes on top of the combo', line: COMBO, granted: 200, reference: 1000 },
  {
    name: 'no promotion and no VIP price',
    line: { total_promotion: 2, unit_promotion: 2, total_vip_discount: 3 },
    granted: 0,
    reference: 1000,
  },
  { name: 'nothing cancelled', line: { total_discount: 5, cancelled: true }, granted: 0, reference: 0 },
]
test.each(GRANTS)('the limit counts $name', ({ line, granted, reference }) => {
  expect(calculateGrantedDiscount([makeLine(line)])).toEqual({ grantedCents: granted, referenceGrossCents: reference })
})

test("the user's own limit rules over the store's; 0 is none", async () => {
  const settings = { store: { maxDiscountPercent: 10 } } as Parameters<typeof getMaxDiscountPercent>[0]
  // The 0 falls through to the store's 10, while 50 holds although it is above the store's.
  expect([5, 0, 50].map(max_discount_percent => getMaxDiscountPercent(settings, { max_discount_percent }))).toEqual([
    5, 10, 50,
  ])
})

test('of a discount on the whole sale, each unit of a line bears its own part', () => {
  const settings = { store: { maxDiscountPercent: 25 } } as Parameters<typeof getMaxDiscountPercent>[0]
  const line = makeLine({ quantity: 3, total_discount: 3 })
  // The discount of 3 is 1 per unit, and 25% of the price of 10 allows 2.50. At 8.50 the grant is
  // 1.50 + 1 = 2.50, just within; at 8.40 it is 2.60.
  expect([8.5, 8.4].map(price => isItemDiscountOverLimit(settings, line, { price }, {}))).toEqual([false, true])
})

// The shares are compared by cross-multiplying: 200 × 1000 equals 100 × 2000, so nothing is
// raised, while 201 × 1000 is more.
test('a share that stays the same while the sale grows is not raised', () => {
  const small = { grantedCents: 100, referenceGrossCents: 1000 }
  expect(raisesGrantedShare(small, { grantedCents: 200, referenceGrossCents: 2000 })).toBe(false)
  expect(raisesGrantedShare(small, { grantedCents: 201, referenceGrossCents: 2000 })).toBe(true)
})
