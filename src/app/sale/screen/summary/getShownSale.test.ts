// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import * as is from '@/type/sale'
import { getShownSale } from './getShownSale'

// Both lines together cost 20. The keys "250" mean 2.50 and "p1000" ten percent: of the selected
// line that leaves 9 + 10 = 19, of the whole sale 18. A discount of 99.00 takes no more than the
// line's own 10. A payment value changes no line, so its total stays at 20.
test.each<{ asked: is.SaleStatus; keys: string; shown: number }>([
  { asked: is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE, keys: '250', shown: 17.5 },
  { asked: is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE, keys: 'p1000', shown: 19 },
  { asked: is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE, keys: '9900', shown: 10 },
  { asked: is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE, keys: '250', shown: 22.5 },
  { asked: is.STATUS_WAITING_SALE_DISCOUNT, keys: 'p1000', shown: 18 },
  { asked: is.STATUS_WAITING_SALE_SURCHARGE, keys: '250', shown: 22.5 },
  { asked: is.STATUS_WAITING_PAYMENT_VALUE, keys: '250', shown: 20 },
])('"$keys" in $asked shows a total of $shown, until it is left', async ({ asked, keys, shown }) => {
  const { type, fill, sale, getState } = await openKeyboard()
  await fill({ productList: [makeLine(), makeLine()], selectedProductListIndex: 0 })
  await fill({ saleStatus: asked })
  await type(keys)
  expect(getShownSale(getState()).totalFinal).toBe(shown)
  expect(sale().totalFinal).toBe(20)
  await fill({ saleStatus: is.STATUS_WAITING_PRODUCT })
  // toBe compares identity: with nothing to preview, the stored sale itself comes back and not a
  // copy.
  expect(getShownSale(getState())).toBe(sale())
})
