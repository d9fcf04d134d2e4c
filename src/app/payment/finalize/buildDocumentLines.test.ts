/*
 * Runs buildDocumentLines on small sales made from the default state of a new store. The cases
 * cover which lines are kept and numbered, how cents and netted discounts come out, and which CFOP
 * is stored for the customer's state.
 */
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { makeLine } from '@/sale/engine/openTestSale'
import type { DocumentRecord, ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import { buildDocumentLines } from './buildDocumentLines'

/**
 * The shop is fixed in SP, so the state passed in alone decides whether the goods leave it. The
 * catalogue holds one product, which supplies CFOP and NCM.
 */
function build(lines: Partial<SaleProduct>[], { state = 'SP', cfop = '5.102' } = {}) {
  const { HelperSettings, SceneSale } = createAppStore().getState()
  const customer_address_data = JSON.stringify({ state_abbr: state, rgie: '123' })
  return buildDocumentLines({
    sale: { ...SceneSale, productList: lines.map(makeLine) },
    settings: { ...HelperSettings, store: { ...HelperSettings.store, stateAbbreviation: 'SP' } },
    document: { iddocument: 'd', customer_address_data } as DocumentRecord,
    products: new Map([['rice', { idproduct: 'rice', name: 'Arroz', cfop, ncm: '10063021' } as ProductRecord]]),
    isReturnWithNfe: false,
  })
}

test('cancelled and empty lines are left out and take no number', () => {
  // 0.0004 rounds to 0 at three places and is dropped like the cancelled line, so the other two
  // become 1 and 2.
  const { lines } = build([{ quantity: 0.0004 }, { cancelled: true }, { price: 1 }, { price: 2 }])
  expect(lines.map(({ sequential, price, ncm }) => [sequential, price, ncm])).toEqual([
    [1, 1, '10063021'],
    [2, 2, '10063021'],
  ])
})

test('a line keeps the cents it was sold for', () => {
  // 33.33 × 3 is 99.99. The unit promotion times 3 would give 1.00, but the given total of 1.01
  // wins and leaves 98.98.
  const third = { price: 33.33, quantity: 3, unit_promotion: 0.33333333, total_promotion: 1.01 }
  expect(build([third]).lines).toMatchObject([{ total_gross: 99.99, total_promotion: 1.01, total_item: 98.98 }])
})

test('a discount that the price cannot bear is netted with the surcharge of its line', () => {
  // Gross is 20, so a discount of 21 is too much: the shared 5 leaves 16 and 0, and the line costs
  // 4.
  const { lines, nettedAmount } = build([
    { quantity: 2, total_discount: 21, total_surcharge: 5, prorated_discount: 21 },
  ])
  expect(lines).toMatchObject([
    { total_discount: 16, unit_discount: 8, prorated_discount: 16, total_surcharge: 0, total_item: 4 },
  ])
  expect(nettedAmount).toBe(5)
})

// Only 5.405 sold out of state also changes the CSOSN.
for (const [state, cfop, stored, csosn] of [
  ['RJ', '5.405', '6.102', '102'],
  ['RJ', '5.102', '6.102', undefined],
  ['SP', '6.102', '5.102', undefined],
]) {
  test(`${cfop} sold to ${state} is stored as ${stored}`, () => {
    const [line] = build([{}], { state, cfop }).lines
    expect([line?.cfop, line?.csosn]).toEqual([stored, csosn])
  })
}
