// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { composeBalanceLabel, computeBalanceLabelValues, validateBalanceLabelLayout } from '@/device/scale/scaleLabel'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'

/**
 * ORDERS and the length triples refer to these by position, and the names become part of the
 * layout keys, as in codeProductStart.
 */
const FIELDS = ['Product', 'Quantity', 'Total'] as const
const ORDERS = [
  [0, 1, 2],
  [0, 2, 1],
  [1, 0, 2],
  [1, 2, 0],
  [2, 0, 1],
  [2, 1, 0],
]

/** Every layout with these lengths, each field behind the last one; a weight of no length is not on the label. */
function listLayouts() {
  // 4 code lengths, 3 weight lengths and 3 total lengths give 36 triples; with 6 orders each, 216
  // candidates go to the validator.
  const lengths = [2, 3, 4, 5].flatMap(code =>
    [0, 4, 5].flatMap(weight => [4, 5, 6].map(total => [code, weight, total])),
  )
  const layouts = lengths.flatMap(each =>
    ORDERS.map(order => {
      let start = 2
      const places = order.map(field => {
        const length = each[field] || null
        // A length of 0 has become null, so start is null too and the next field moves up. Lengths
        // 4, 0 and 5 in the first order put the product at 2, no quantity, and the total at 6.
        const place = { [`code${FIELDS[field]}Start`]: length && start, [`code${FIELDS[field]}Length`]: length }
        start += length ?? 0
        return place
      })
      return Object.assign({}, ...places) as Record<string, number | null>
    }),
  )
  return layouts.filter(layout => validateBalanceLabelLayout(layout) === null)
}

test('a ticket costs at the counter what it says, in every label layout', async () => {
  const { dispatch, sale } = await openCounter()
  const layouts = listLayouts()
  // Keeps the loop from passing on an empty or nearly empty list if the validator turned most
  // layouts down.
  expect(layouts.length).toBeGreaterThan(90)
  for (const [index, layout] of layouts.entries()) {
    const unitPrice = 39.9 + index / 100
    // Up to 99,99, as a short field for the price allows.
    const grossGrams = 400 + ((index * 7919) % 1800)
    await db.product.update('queijo', { price: unitPrice })
    // The gross weight lies between 400 and 2199, so it is always above this tare.
    const { netGrams, totalCents } = computeBalanceLabelValues({ grossGrams, tareGrams: 350, unitPrice })
    const label = composeBalanceLabel(layout, { code: 45, quantityGrams: netGrams, totalCents })
    // The scan must read the label with the layout that composed it.
    void dispatch(saveSettings({ balance: layout }))
    await dispatch(resetSaleState())
    await dispatch(searchProductByCode(label))
    const found = { cents: Math.round(sale().totalFinal * 100), name: sale().productList[0]?.product_name }
    // Layout, price and weight stand on both sides only to name the failing case.
    expect({ layout, unitPrice, netGrams, ...found }).toEqual({
      ...{ layout, unitPrice, netGrams, cents: totalCents, name: 'QUEIJO PRATO' },
    })

    // Typed as "3*" before the scan, for three packets of one weight.
    await dispatch(resetSaleState())
    await dispatch(searchProductByCode(label, { quantity: 3 }))
    // One cent of rounding is allowed for the three together: a label of 1000 cents passes with
    // 2999 to 3001.
    const difference = Math.round(sale().totalFinal * 100) - 3 * totalCents
    expect(Math.abs(difference), JSON.stringify(layout)).toBeLessThanOrEqual(1)
  }
})
