/*
 * Checks how an order's item is matched to a local product, and how units decide decimals, texts
 * and piece counts. The lookup runs against an in-memory IndexedDB, which the first import
 * installs and which must therefore load before the database module. The unit functions are pure
 * and are checked through tables of cases.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { findItemProduct } from './localProducts'
import { countPieces, formatQuantity, getUnitDecimals, isFractionalProduct, isManualFractionalProduct } from './units'

beforeEach(() => Promise.all([db.product.clear(), db.productcode.clear()]))

test("an order's item is found by id, then by code, then by name", async () => {
  const product = { active: 1, price: 1 }
  await db.product.bulkAdd([
    { ...product, idproduct: '1', name: 'Arroz' },
    { ...product, idproduct: '2', name: 'Feijão' },
    { ...product, idproduct: '3', name: 'Café' },
  ])
  await db.productcode.add({ idproductcode: 'x', idproduct: '2', codetype: 'plu', code: '20' })
  // The first item's code and name point to other products, yet its id wins. The second has an
  // unknown id, so code 20 leads to product 2 before the name is tried. The third falls through to
  // the name, and the last matches nothing.
  const items = [
    { idproduct: '1', idproductcode: '20', product_name: 'Café' },
    { idproduct: '9', idproductcode: '20', product_name: 'Café' },
    { idproductcode: '99', product_name: 'Café' },
    { idproduct: null, product_name: 'Chá' },
  ]
  const found = await Promise.all(items.map(findItemProduct))
  expect(found.map(result => (result ? result.idproduct : null))).toEqual(['1', '2', '3', null])
})

type Measured = Parameters<typeof isFractionalProduct>[0]

// The columns are decimals, fractional and typed. MT is fractional without the flag, whereas KG
// needs it; UN has no decimals, so its flags change nothing.
test.each<[Measured, number, boolean, boolean]>([
  [{ unit: 'kg', fractional_sale: 1, weight_balance: 1 }, 3, true, false],
  [{ unit: 'KG', fractional_sale: 1, weight_balance: 0 }, 3, true, true],
  [{ unit: 'KG', fractional_sale: 0, weight_balance: 1 }, 3, false, false],
  [{ unit: 'mt' }, 2, true, true],
  [{ unit: 'UN', fractional_sale: 1, weight_balance: 1 }, 0, false, false],
  [{}, 0, false, false],
])('%j counts with %i decimals', (product, decimals, fractional, typed) => {
  expect(getUnitDecimals(product.unit)).toBe(decimals)
  expect([isFractionalProduct(product), isManualFractionalProduct(product)]).toEqual([fractional, typed])
})

// M3 has no decimals of its own, so 2.5 gets three and counts as one piece, while 3 stays whole
// and counts as three.
test.each([
  { quantity: 2.5, unit: 'M3', text: '2,500', pieces: 1 },
  { quantity: 3, unit: 'M3', text: '3', pieces: 3 },
  { quantity: 0.35, unit: 'KG', text: '0,350', pieces: 1 },
  { quantity: 2, unit: 'MT', text: '2,00', pieces: 1 },
  { quantity: 16.722, unit: 'MT', text: '16,722', pieces: 1 },
  { quantity: 1200, unit: null, text: '1.200', pieces: 1200 },
])('$quantity $unit reads $text and counts as $pieces', ({ quantity, unit, text, pieces }) => {
  expect([formatQuantity(quantity, unit), countPieces(quantity, unit)]).toEqual([text, pieces])
})
