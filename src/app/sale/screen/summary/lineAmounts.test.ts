import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { getComboAmounts, getLineAmounts } from './lineAmounts'

test("a line's total leaves its surcharge out, a combo's takes it in; the delivery fee is nobody's", () => {
  const line = makeLine({ quantity: 2, price: 10, unit_discount: 1, unit_surcharge: 3, prorated_delivery_fee: 2 })
  expect(getLineAmounts(line)).toMatchObject({ discount: 2, surcharge: 4, total: 18 })
  expect(getComboAmounts([line, makeLine({ price: 5 })])).toMatchObject({ total: 27 })
})
