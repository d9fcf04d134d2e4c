// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { rescaleLine } from '@/sale/engine/line/rescaleLine'
import { makeLine } from '@/sale/engine/openTestSale'
import { computeVipPrices, vipDocumentFields } from './vipPrices'
import { computeWholesalePrices } from './wholesalePrices'

/**
 * Checks VIP pricing by its results: which offer a line gets, how lines share a limit, what
 * rounding leaves, and what a return carries. Most tests price lines and several feed the result
 * back in, because pricing a list again without a change must hand back the same list object. One
 * test runs through wholesale pricing, where the two prices compete.
 */
const MIDNIGHT = new Date(2026, 2, 2)
const offered = (offers: object[], fields = {}) =>
  makeLine({ quantity: 2, vip_promotions: JSON.stringify(offers), ...fields })
const AT_8 = { id: 'a', mode: 'price', value: 8 }

// Each line holds two units at 10, so a price of 8 gives 2 × 2 = 4 and 25 percent gives 5. With 18
// already discounted, 2 is left and a cent must stay payable, hence 1.99.
test.each([
  { name: 'the larger wins', offers: [AT_8, { id: 'b', mode: 'percent', value: 25 }], given: [5, 5] },
  { name: 'a limit is shared', offers: [{ ...AT_8, id: 'few', limit: 5 }], given: [4, 2] },
  { name: 'a limit of 0 is one', offers: [{ ...AT_8, limit: 0 }], given: [0, 0] },
  { name: 'the start counts', offers: [{ ...AT_8, start: '2026-03-02T00:00:00' }], given: [4, 4] },
  { name: 'the end does not', offers: [{ ...AT_8, end: '2026-03-02 00:00:00' }], given: [0, 0] },
  { name: 'a cent stays', offers: [AT_8], fields: { total_discount: 18 }, given: [1.99, 1.99] },
])('VIP prices: $name', ({ offers, fields, given }) => {
  // The 3 remaining units are shared out, not the offer's own limit of 5: 2 go to the first line,
  // 1 to the second.
  const limits = [{ idvippromotion: 'few', remaining: 3 }]
  const lines = computeVipPrices([offered(offers, fields), offered(offers, fields)], true, limits, MIDNIGHT)
  expect(lines.map(line => line.total_promotion)).toEqual(given)
  expect(computeVipPrices(lines, true, limits, MIDNIGHT)).toBe(lines)
  expect(computeVipPrices(lines, false).map(line => line.total_promotion)).toEqual([0, 0])
})

test('a quoted VIP price stays without a VIP, and uses up its limit', () => {
  const few = { ...AT_8, id: 'few', limit: 5 }
  const [quoted = makeLine()] = computeVipPrices([offered([few])], true, [{ idvippromotion: 'few', remaining: 2 }])
  // A line without a promotion list keeps the discount it carries, and takes its 2 units before
  // the next line is served.
  const lines = [{ ...quoted, vip_promotions: null }, offered([few])]
  const give = (isVip: boolean) => computeVipPrices(lines, isVip, [{ idvippromotion: 'few', remaining: 3 }])
  expect(give(true).map(line => line.vip_quantity)).toEqual([2, 1])
  expect(give(false)).toBe(lines)
})

test('six units that become nine cost their VIP price, to the cent', () => {
  const six = computeVipPrices(
    [offered([{ id: 'a', mode: 'percent', value: 33 }], { price: 13.37, quantity: 6 })],
    true,
  )
  const nine = computeVipPrices(
    six.map(line => rescaleLine(line, 9)),
    true,
  )
  // Priced anew from the percentage: 13.37 × 0.33 × 9 = 39.7089.
  expect(nine).toMatchObject([{ total_promotion: 39.71, total_vip_discount: 39.71 }])
})

test.each([
  { wholesale_price: 9, price: 10, total_promotion: 4 },
  { wholesale_price: 7, price: 7, total_promotion: 0 },
])('of VIP and wholesale price the lower holds: $wholesale_price', ({ wholesale_price, ...expected }) => {
  // Two units cost 16 with VIP; wholesale costs 18 at 9, but 14 at 7, which drops the VIP
  // discount.
  const line = offered([AT_8], { wholesale_price, wholesale_quantity: 2 })
  const lines = computeWholesalePrices([line], { vipCustomer: true })
  expect(lines).toMatchObject([expected])
  expect(computeWholesalePrices(lines, { vipCustomer: true })).toBe(lines)
})

test('a return gives back the VIP share of what comes back', () => {
  const line = makeLine({
    id_vip_promotion: 'a',
    vip_return_base: { quantity: 4, vip_quantity: 2, total_vip_discount: 4 },
  })
  // A quarter of the base comes back, so a quarter of both values.
  expect(vipDocumentFields(line, 1, true)).toEqual({ id_vip_promotion: 'a', vip_quantity: 0.5, total_vip_discount: 1 })
})
