// @vitest-environment jsdom
import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { AppThunk } from '@/core/store'
import { netLineTotals } from '@/payment/finalize/buildDocumentLines'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { applyItemDiscount } from '@/sale/engine/discount/itemDiscount'
import { applyItemSurcharge } from '@/sale/engine/discount/itemSurcharge'
import { cancelSaleItem } from '@/sale/engine/line/cancelSaleItem'
import { changeLineQuantity, decreaseProductQuantity, increaseProductQuantity } from '@/sale/engine/line/changeQuantity'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { getLineAmounts } from '@/sale/screen/summary/lineAmounts'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import { toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import { changeComboQuantity } from './changeComboQuantity'
import { openCounter, putProducts } from './counterFixture'
import { searchProductByCode } from './searchProductByCode'

const child = (idproductchild: string, quantity: number) => ({ idproductchild, quantity, applydiscount: true })
const COMBO = '1'
const COLA = '2'
const FABRIC = '3'
/**
 * Prices are chosen to leave remainders: 401 cents do not divide evenly among the combo's five
 * units, and 1.37 m of fabric at 5.99 come to 8.2063.
 */
const PRODUCTS: Parameters<typeof putProducts>[0] = [
  { idproduct: 'a', name: 'A', price: 1 },
  { idproduct: 'b', name: 'B', price: 1 },
  {
    idproduct: 'kit',
    name: 'KIT',
    price: 4.01,
    product_type: 'combo',
    comboitems: JSON.stringify([child('a', 3), child('b', 2)]),
    codes: [['plu', COMBO]],
  },
  {
    idproduct: 'cola',
    name: 'COLA',
    price: 9.49,
    wholesale_price: 8.77,
    wholesale_quantity: 3,
    codes: [['plu', COLA]],
  },
  { idproduct: 'pano', name: 'TECIDO', price: 5.99, unit: 'MT', codes: [['plu', FABRIC]] },
]

const DELIVERY = [true, false, { skipPermission: true, keepStatus: true }] as const

/** What a cashier does to a line, or to the whole sale; the number says how much of it. */
const ACTS: Record<string, (line: SaleProduct, index: number, value: number) => AppThunk<Promise<void>>> = {
  // A combo's lines change together through their shared uuid; a single line goes by its index.
  plus: (line, index) =>
    line.comboInstanceUuid ? changeComboQuantity(line.comboInstanceUuid, 1) : increaseProductQuantity(index),
  minus: (line, index) =>
    line.comboInstanceUuid ? changeComboQuantity(line.comboInstanceUuid, -1) : decreaseProductQuantity(index),
  cancel: (_line, index) => cancelSaleItem(index),
  quantity: (line, index, value) => dispatch => {
    // Only goods sold by the metre keep a fraction. Others round up, so 2.35 becomes 3 and the
    // smallest value, 0.01, still gives 1 and never 0.
    const productQuantity = line.product_unit === 'MT' ? value : Math.ceil(value)
    // changeLineQuantity takes no arguments: the line and its new quantity reach it through the
    // state.
    dispatch(updateSaleReducer({ selectedProductListEditingIndex: index, productQuantity }))
    return dispatch(changeLineQuantity())
  },
  // The index goes unused here and in the next act, because the test selects the line in the state
  // before it calls either.
  discount: (_line, _index, value) => applyItemDiscount(value),
  surcharge: (_line, _index, value) => applyItemSurcharge(value),
  saleDiscount: (_line, _index, value) => applySaleDiscount(value),
  delivery: (_line, _index, value) => applySaleSurcharge(value, 'value', ...DELIVERY),
}

test('whatever is done to its lines, what they show and what is stored of them adds up to the sale', async () => {
  const { dispatch, sale } = await openCounter()
  await putProducts(PRODUCTS)
  // Three of the seven code choices add a product before the act, the four nulls add none. Values
  // run from 0.01 to 9.00 in whole cents.
  const step = fc.record({
    code: fc.constantFrom(null, null, null, null, COMBO, COLA, FABRIC),
    act: fc.constantFrom(...Object.values(ACTS)),
    place: fc.nat({ max: 9 }),
    value: fc.integer({ min: 1, max: 900 }).map(cents => cents / 100),
    typeOfValueEntered: fc.constantFrom('value', 'percent'),
  })
  // Each line is turned into cents before it is added, so the sum has no floating-point drift and
  // a line's own rounding counts. Cancelled lines add nothing.
  const sum = (read: (line: SaleProduct) => number) =>
    sale().productList.reduce((cents, line) => cents + (line.cancelled ? 0 : toCents(read(line))), 0)

  await fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 3, maxLength: 12 }), async steps => {
      // All runs share one store; without this reset a failing sequence would depend on the runs
      // before it and could not be shrunk.
      await dispatch(resetSaleState())
      // Gives the first step a line to act on: with an empty list the remainder below would be NaN
      // and the step would be skipped.
      await dispatch(searchProductByCode(FABRIC))
      for (const { code, act, place, value, typeOfValueEntered } of steps) {
        if (code) await dispatch(searchProductByCode(code))
        // Wraps the drawn place into the list as it stands now: place 7 among 3 lines gives index
        // 1.
        const index = place % sale().productList.length
        const line = sale().productList[index]
        if (!line || line.cancelled) continue
        // Must come before the act: discounts and surcharges receive only a number, and whether it
        // means money or percent is told here.
        dispatch(updateSaleReducer({ selectedProductListIndex: index, typeOfValueEntered }))
        await dispatch(act(line, index, value))

        const { totalFinal, totalDiscount, totalSurcharge } = sale()
        // Totals must be exact cents themselves: 0.30000000000000004 would fail against 0.3, even
        // though both make 30 cents.
        expect([totalDiscount, totalSurcharge]).toEqual(
          [totalDiscount, totalSurcharge].map(each => toCents(each) / 100),
        )
        const owed = toCents(totalFinal)
        // The stored lines' net totals must already contain surcharges and delivery, since nothing
        // is added to them here.
        expect(sum(each => netLineTotals(each).total)).toBe(owed)
        // On screen the same amount is split in three, so surcharge and delivery share are added
        // to the line total; one missing cent in any part fails the run.
        expect(
          sum(each => getLineAmounts(each).total) +
            sum(each => getLineAmounts(each).surcharge) +
            sum(each => each.prorated_delivery_fee),
        ).toBe(owed)
      }
    }),
    { numRuns: 60 },
  )
})
