/*
 * Checks that the one discount stored on a line can be split again by source. The club's and the
 * bottles' parts come from the JSON of the document, noteKeptDiscounts writes them on the lines,
 * and getOperatorDiscount must then return what is left.
 */
import { expect, test } from 'vitest'
import { getOperatorDiscount } from '@/payment/pricing/keptDiscounts'
import { noteKeptDiscounts } from './noteKeptDiscounts'

const RICE = { idproduct: 'rice', product_plu: '1' }
const OIL = { idproduct: 'oil', product_plu: '2' }
const club = (discounts: object) => ({ crescevendas_promotions: JSON.stringify(discounts) })

// In the last case the club's 1 and the bottles' 2 × 1.5 = 3 explain 4 of the 6 stored, so 1
// remains on either line.
test.each([
  {
    name: 'a club gives on two products',
    lines: [
      { ...RICE, total_discount: 0.5 },
      { ...OIL, total_discount: 1.2 },
    ],
    document: club({ products: ['1', '2'].map(code => ({ code, discount_value: 0.5, quantity: 1 })) }),
    ofOperators: [0, 0.7],
  },
  {
    name: 'a club gives on one product in two lines',
    lines: [
      { ...RICE, total_discount: 0.5 },
      { ...RICE, total_discount: 0.5 },
    ],
    document: club({ products: [{ code: '1', discount_value: 1, quantity: 2 }] }),
    ofOperators: [0, 0],
  },
  {
    name: 'a club, bottles and an operator give on the whole sale',
    lines: [
      { ...RICE, total_discount: 3, prorated_discount: 3 },
      { ...OIL, total_discount: 3, prorated_discount: 3 },
    ],
    document: { ...club({ subtotal: 1 }), returnable_data: JSON.stringify([{ used: 2, price: 1.5 }]) },
    ofOperators: [1, 1],
  },
])('$name: the rest of the stored discount is the operators’', ({ lines, document, ofOperators }) => {
  expect(noteKeptDiscounts(lines, document).map(getOperatorDiscount)).toEqual(ofOperators)
})
