/*
 * Fills a test sale with product lines and payments and compares the totals that then stand in its
 * state. The table covers rounding, cancelled lines, discounts and what is left to pay or give
 * back; a test of its own covers lines that bring values per unit. Lines and payments are given in
 * part and completed by the helpers, and only the totals named by a case are compared.
 */
import { expect, test } from 'vitest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/**
 * Cases lean on the price of 10 and quantity of 1 that a line has when it names none: 1.5 × 10 + 2
 * × 10 = 35. The rounding cases depend on their exact numbers. 0.505 × 1.99 is 1.00495, so two
 * lines make 2.00, where rounding only their sum would give 2.01. 10 × 2.1 − 20.875 is 0.125,
 * shown as 0.13; measured against 0.125, a payment of 0.13 would be half a cent too much.
 */
const CASES: { name: string; lines: Partial<SaleProduct>[]; received?: number; totals: Partial<SceneSaleState> }[] = [
  { name: 'an empty sale costs nothing', lines: [], totals: { totalItems: 0, totalFinal: 0, totalQuantity: 0 } },
  {
    name: 'each weighed line is rounded by itself: 2 × 1,00495 is 2,00',
    lines: [
      { quantity: 0.505, price: 1.99, product_unit: 'KG' },
      { quantity: 0.505, price: 1.99, product_unit: 'KG' },
    ],
    totals: { totalItems: 2, totalFinal: 2, totalQuantity: 2 },
  },
  {
    name: 'a weighed line counts as one piece',
    lines: [{ quantity: 1.5, product_unit: 'KG' }, { quantity: 2 }],
    totals: { totalItems: 35, totalQuantity: 3 },
  },
  {
    name: 'a cancelled line counts in no total',
    lines: [
      { price: 7, total_discount: 1 },
      { price: 900, cancelled: true, total_surcharge: 50 },
    ],
    totals: { totalItems: 7, totalDiscount: 1, totalSurcharge: 0, totalFinal: 6, totalQuantity: 1 },
  },
  {
    name: 'a VIP discount lowers the total once',
    lines: [{ price: 20, total_promotion: 3, total_vip_discount: 3 }],
    totals: { totalPromotion: 3, totalVipDiscount: 3, totalFinal: 17 },
  },
  {
    name: 'what is paid beyond the total is change',
    lines: [{ price: 18.9 }],
    received: 50,
    totals: { totalRemaining: 0, totalChange: 31.1 },
  },
  {
    name: 'what is not paid remains',
    lines: [{ price: 18.9 }],
    received: 10,
    totals: { totalRemaining: 8.9, totalChange: 0 },
  },
  {
    name: 'whoever pays the total shown gets no change, though half a cent lies on a line',
    lines: [{ price: 10, quantity: 2.1, total_discount: 20.875 }],
    received: 0.13,
    totals: { totalFinal: 0.13, totalRemaining: 0, totalChange: 0 },
  },
  {
    name: 'what remains and what was received make the total shown, though half a cent lies on a line',
    lines: [{ price: 8.17, quantity: 5, total_surcharge: 3.675 }],
    received: 14.74,
    totals: { totalFinal: 44.53, totalRemaining: 29.79 },
  },
]
for (const { name, lines, received, totals } of CASES) {
  test(name, async () => {
    const { fill, sale } = await openTestSale()
    // Without an amount there is no payment at all, rather than a payment of zero.
    const paymentList = received ? [makePayment({ received })] : []
    await fill({ productList: lines.map(makeLine), paymentList })
    expect(sale()).toMatchObject(totals)
  })
}

test('lines that come with values per unit get their totals, cancelled ones too; a total of 0 stays', async () => {
  const { fill, sale } = await openTestSale()
  // The missing discount is worked out as 3 × 0.5 = 1.5. The surcharge of 0 counts as given, so
  // the 2 per unit must not turn it into 6.
  const stored = { quantity: 3, unit_discount: 0.5, total_discount: undefined, unit_surcharge: 2, total_surcharge: 0 }
  // Lines from elsewhere may lack what the type promises.
  const line = makeLine(stored as Partial<SaleProduct>)
  await fill({ productList: [line, { ...line, cancelled: true }] })
  for (const filled of sale().productList) expect(filled).toMatchObject({ total_discount: 1.5, total_surcharge: 0 })
  // 3 × 10 − 1.5 = 28.5. The cancelled twin gets its line totals as well but adds nothing here, or
  // the sum would be 57.
  expect(sale().totalFinal).toBe(28.5)
})
