// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { computeWholesalePrices } from './wholesalePrices'

/**
 * Checks when lines earn the wholesale price and when they lose it. The sodas sell at 10, or at 8
 * once their group reaches 5 units, and each case compares the resulting prices line by line. No
 * VIP customer is passed, so only the wholesale rule acts here.
 */
const soda = (quantity: number, fields = {}) =>
  makeLine({
    idproduct: 'soda',
    product_tags: 'bebida',
    wholesale_price: 8,
    wholesale_quantity: 5,
    quantity,
    ...fields,
  })
const juice = (quantity: number) => soda(quantity, { idproduct: 'juice' })
const pricesOf = (lines: ReturnType<typeof soda>[]) => lines.map(line => line.price)

// A line can count towards the 5 units without getting the price: the typed one adds its 3 but
// stays at 10. Weights are summed with rounding, so 4.1 + 0.8 + 0.1 reaches 5. Complements go on
// top of the wholesale price: 8 + 2 × 2 = 12.
test.each([
  { name: 'enough of one product', lines: [soda(3), soda(2)], prices: [8, 8] },
  { name: 'too little', lines: [soda(3), soda(1)], prices: [10, 10] },
  { name: 'two products with the same tags', lines: [soda(3), juice(2)], groupByTags: true, prices: [8, 8] },
  { name: 'two products, each for itself', lines: [soda(3), juice(2)], prices: [10, 10] },
  {
    name: 'a typed price stays, but counts',
    lines: [soda(3, { price_before_manual_edit: 12 }), soda(2)],
    prices: [10, 8],
  },
  { name: 'weights that make up the quantity', lines: [soda(4.1), soda(0.8), soda(0.1)], prices: [8, 8, 8] },
  {
    name: 'complements cost the same',
    lines: [soda(5, { price: 14, complements: { Extras: { Gelo: { price: 2, quantity: 2 } } } })],
    prices: [12],
  },
  { name: 'a cancelled line counts no more', lines: [soda(3, { cancelled: true }), soda(2)], prices: [10, 10] },
])('$name', ({ lines, groupByTags, prices }) => {
  expect(pricesOf(computeWholesalePrices(lines, { groupByTags }))).toEqual(prices)
})

test('a line goes back to its price with its quantity, and nothing changes twice', () => {
  const wholesale = computeWholesalePrices([soda(5)])
  expect(computeWholesalePrices(wholesale)).toBe(wholesale)
  // Four units no longer earn the price, so the 10 kept in `price_before_wholesale` returns and
  // that field is cleared.
  const fewer = wholesale.map(line => ({ ...line, quantity: 4 }))
  expect(computeWholesalePrices(fewer)).toMatchObject([
    { price: 10, is_wholesale: false, price_before_wholesale: null },
  ])
})
