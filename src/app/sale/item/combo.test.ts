// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import type { SceneSaleState } from '@/type/SceneSale'
import { changeComboQuantity } from './changeComboQuantity'
import { confirmProduct } from './confirmProduct'
import { openCounter, putProducts } from './counterFixture'
import { fitComboChildren } from './fitComboChildren'
import { searchProductByCode } from './searchProductByCode'

/**
 * These tests sell combos and check how the combo price spreads over the child products. The table
 * drives `fitComboChildren` directly and compares the fitted lines and their sum in cents. The
 * later tests go through the counter: `openCounter` gives a fresh sale, `searchProductByCode`
 * enters the combo, and the totals and lines are read back from the sale state. All lines of one
 * sold combo share a `comboInstanceUuid`, which `changeComboQuantity` needs to find them again.
 */
const A = { idproduct: 'a', name: 'A' }
const B = { idproduct: 'b', name: 'B' }
const item = (idproductchild: string, quantity = 1, applydiscount = true) => ({
  idproductchild,
  quantity,
  applydiscount,
})

/**
 * Children with `applydiscount` carry the whole difference in proportion to their prices: for 20
 * against 12 + 10, a becomes 12 × 20 / 22 = 10.91 and b 9.09. A child without it keeps its price,
 * so a combo of 25 with b fixed at 10 puts a at 15. For 4.01 over five units, 0.80 each makes
 * 4.00, and the last cent splits one unit off at 0.81.
 */
const CASES = [
  {
    name: 'two children share the difference',
    price: 20,
    a: 12,
    b: 10,
    items: [item('a'), item('b')],
    lines: ['1 a 10.91', '1 b 9.09'],
  },
  {
    name: 'three combos keep the unit prices',
    price: 20,
    a: 12,
    b: 10,
    combos: 3,
    items: [item('a'), item('b')],
    lines: ['3 a 10.91', '3 b 9.09'],
  },
  {
    name: 'cents that no price can take go to single units',
    price: 4.01,
    a: 1,
    b: 1,
    items: [item('a', 3), item('b', 2)],
    lines: ['1 a 0.81', '2 a 0.8', '2 b 0.8'],
  },
  {
    name: 'a price equal to the sum changes nothing',
    price: 22,
    a: 12,
    b: 10,
    items: [item('a'), item('b', 1, false)],
    lines: ['1 a 12', '1 b 10'],
  },
  {
    name: 'a dearer combo raises who takes part',
    price: 25,
    a: 10,
    b: 10,
    items: [item('a'), item('b', 1, false)],
    lines: ['1 a 15', '1 b 10'],
  },
  {
    name: 'a child listed twice is one child',
    price: 20,
    a: 12,
    b: 0,
    items: [item('a'), item('a')],
    lines: ['2 a 10'],
  },
  {
    name: 'it costs as much as the combo when it is one of two',
    price: 12,
    a: 12,
    b: 0,
    items: [item('a'), item('a')],
    lines: ['2 a 6'],
  },
  {
    name: 'half a cent falls as it does in the sale',
    price: 5,
    a: 1.15,
    b: 5,
    items: [item('a', 0.5, false), item('b')],
    lines: ['0.5 a 1.15', '1 b 4.43'],
  },
  {
    name: 'nobody takes part',
    price: 20,
    a: 12,
    b: 10,
    items: [item('a', 1, false), item('b', 1, false)],
    error: 'mal configurado',
  },
  {
    name: 'a child that is not here',
    price: 20,
    a: 12,
    b: 10,
    items: [item('a'), item('gone')],
    error: 'não foi encontrado',
  },
  { name: 'no children', price: 20, a: 12, b: 10, items: [], error: 'não possui itens' },
]

test.each(CASES)('$name', async ({ price, a, b, combos = 1, items, lines, error }) => {
  await openCounter()
  await putProducts([
    { ...A, price: a },
    { ...B, price: b },
  ])
  const combo = { idproduct: 'c', active: 1, name: 'C', price, comboitems: JSON.stringify(items) }
  const fitting = await fitComboChildren(combo, combos, price)
  if (!fitting.ok) {
    expect(fitting.userMessage).toContain(error)
    return
  }
  // A case that should have failed but was fitted stops here, because its `lines` is undefined.
  expect(fitting.children.map(child => `${child.quantity} ${child.product.idproduct} ${child.price}`)).toEqual(lines)
  // Each line is rounded to cents on its own before adding. Half a unit at 1.15 comes out just
  // under 57.5 cents in floating point, so it counts as 57 and leaves 4.43 for the other child;
  // rounding it up would put the sum one cent over 5.00.
  const cents = fitting.children.reduce(
    (sum, child) => sum + Math.round(child.price * child.quantity * 100) - child.discountCents,
    0,
  )
  expect(cents).toBe(Math.round(price * combos * 100))
})

test('half a unit of something with an EAN stays half a unit', async () => {
  const { dispatch, sale, lines } = await openCounter()
  const comboitems = JSON.stringify([item('lata', 0.5), item('suco')])
  // The price equals 0.5 × 4.50 + 10.00, so no unit price has to move and a wrong quantity would
  // show at once in the total.
  await putProducts([
    { idproduct: 'c', name: 'C', price: 12.25, product_type: 'combo', comboitems, codes: [['plu', '9']] },
  ])
  await dispatch(searchProductByCode('9'))
  expect(lines()).toEqual(['0.5 x 4.5 REFRIGERANTE LATA', '1 x 10 SUCO'])
  expect(sale().totalFinal).toBe(12.25)
})

test('what was chosen for a combo, and paid, is made with its first product', async () => {
  const { dispatch, sale, fill } = await openCounter()
  const complementgroups = JSON.stringify([{ name: 'Extras', complements: [{ name: 'Bacon', price: 4 }] }])
  await db.product.bulkUpdate(['lanche', 'hamburguer'].map(key => ({ key, changes: { complementgroups } })))
  await dispatch(searchProductByCode('106'))
  const bacon = { price: 4, quantity: 1 }
  const egg = { price: 2, quantity: 1 }
  // The first round answers for the combo itself, the second for its first child. The combo's
  // choices wait on the current child and are joined with its own, so Bacon reaches quantity 2.
  // The total is 20 + 4 for the combo's Bacon + 4 + 2 for the child's choices = 30.
  for (const productComplements of [{ Extras: { Bacon: bacon } }, { Extras: { Bacon: bacon, Ovo: egg } }]) {
    await fill({ productComplements } as Partial<SceneSaleState>)
    await dispatch(confirmProduct())
  }
  const made = { Extras: { Bacon: { price: 4, quantity: 2 }, Ovo: egg } }
  expect(sale()).toMatchObject({
    totalFinal: 30,
    productList: [{ idproduct: 'hamburguer', complements: made }, { complements: null }],
  })
})

test('a surcharge on the sale stays the same on however many lines a combo lies', async () => {
  const { dispatch, sale } = await openCounter()
  await putProducts([
    { ...A, price: 1 },
    { ...B, price: 1 },
    {
      idproduct: 'c',
      name: 'C',
      price: 4.01,
      product_type: 'combo',
      comboitems: JSON.stringify([item('a', 3), item('b', 2)]),
      codes: [['plu', '9']],
    },
  ])
  await dispatch(searchProductByCode('9'))
  await dispatch(applySaleSurcharge(2, 'value', true, false, { skipPermission: true, keepStatus: true }))
  const comboInstanceUuid = sale().productList[0]?.comboInstanceUuid ?? ''
  // The quantity goes 1, 2, 3, 2. The combo starts on three lines because of its odd cent, and
  // spreading the surcharge over them again must neither lose nor add one.
  for (const delta of [1, 1, -1]) {
    await dispatch(changeComboQuantity(comboInstanceUuid, delta))
    expect(sale()).toMatchObject({ totalSurcharge: 2 })
  }
})

test('more and fewer of a sold combo: prices, discount and what was taken out follow', async () => {
  const { dispatch, sale, lines } = await openCounter()
  await dispatch(searchProductByCode('101'))
  await dispatch(searchProductByCode('106'))
  const comboInstanceUuid = sale().productList[1]?.comboInstanceUuid ?? ''
  // Two reais of operator discount on the first line of the combo.
  const productList = sale().productList.map((line, index) => (index === 1 ? { ...line, total_discount: 2 } : line))
  dispatch(updateSaleReducer({ productList }))

  // The line discount grows with the quantity: 2 becomes 4, so 4.50 + 2 × 20 = 44.50 less 4 gives
  // 40.50.
  await dispatch(changeComboQuantity(comboInstanceUuid, 1))
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA', '2 x 10.91 HAMBURGUER', '2 x 9.09 SUCO'])
  expect(sale()).toMatchObject({ totalItems: 44.5, totalDiscount: 4, totalFinal: 40.5 })

  await dispatch(changeComboQuantity(comboInstanceUuid, -1))
  // The second decrease meets a single remaining combo and leaves it in the sale. That is why one
  // combo is still in the totals and the removed list holds one unit of each child, not two.
  await dispatch(changeComboQuantity(comboInstanceUuid, -1))
  expect(sale()).toMatchObject({ totalItems: 24.5, totalDiscount: 2, totalFinal: 22.5 })
  expect(sale().removedProductList.map(line => `${line.quantity} ${line.product_name}`)).toEqual([
    '1 HAMBURGUER',
    '1 SUCO',
  ])
})

test('what is kept for a restart knows that the combo is whole: else it would be taken out', async () => {
  const { dispatch } = await openCounter()
  await dispatch(searchProductByCode('106'))
  const stored = JSON.parse(storage.getItem('lastSceneSaleState') ?? '')
  expect(stored).toMatchObject({ productList: [{}, {}], comboCurrentItem: null })
})
