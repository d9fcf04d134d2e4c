/*
 * Checks which sale lines count as one combo, how much of a line's discount the combo gives, and
 * how lines become rows. Small builders make the lines: those without an instance are grouped by
 * their neighbours, those with one by that instance, wherever they stand.
 */
import { expect, test } from 'vitest'
import type { SaleProduct } from '@/type/SaleProduct'
import { getComboGroupIndexes, getComboItemDiscount, groupComboRows, sumComboDiscounts } from './comboLines'

/**
 * Carries no instance unless the fields add one; they come last and override the rest.
 */
const child = (idproduct: string, price = 5, fields: Partial<SaleProduct> = {}): Partial<SaleProduct> => ({
  idproduct,
  price,
  idproductcombo: 'combo',
  ...fields,
})
const alone = (idproduct: string): Partial<SaleProduct> => ({ idproduct, price: 5 })
const sold = (comboInstanceUuid: string, cancelled = false) => child('a', 5, { comboInstanceUuid, cancelled })

/**
 * The entry of `groups` at a position is the answer for the line there. In the third case 2.50 to
 * 2.48 parts, 2.48 to 2.47 is the one cent split a product may have, so 2.46 parts again.
 */
const GROUPS: { name: string; lines: Partial<SaleProduct>[]; groups: number[][] }[] = [
  {
    name: 'a product that repeats begins the next of two equal combos',
    lines: [child('a'), child('b'), child('a'), child('b')],
    groups: [
      [0, 1],
      [0, 1],
      [2, 3],
      [2, 3],
    ],
  },
  {
    name: 'a split one cent lower in the next line belongs to the same combo',
    lines: [child('a', 2.5), child('a', 2.49), child('b'), child('a', 2.5), child('a', 2.49), child('b')],
    groups: [
      [0, 1, 2],
      [0, 1, 2],
      [0, 1, 2],
      [3, 4, 5],
      [3, 4, 5],
      [3, 4, 5],
    ],
  },
  {
    name: 'two cents lower, or a cent lower once more, is another combo',
    lines: [child('a', 2.5), child('a', 2.48), child('a', 2.47), child('a', 2.46)],
    groups: [[0], [1, 2], [1, 2], [3]],
  },
  {
    name: 'whatever stands between ends a combo',
    lines: [child('a'), alone('x'), child('b'), child('c', 5, { cancelled: true }), child('c')],
    groups: [[0], [], [2], [], [4]],
  },
  {
    name: 'lines that know their combo find each other anywhere',
    lines: [sold('1'), sold('2'), sold('1'), sold('1', true), child('a')],
    groups: [[0, 2], [1], [0, 2], [], [4]],
  },
]
test.each(GROUPS)('$name', ({ lines, groups }) => {
  expect(lines.map((_line, index) => getComboGroupIndexes(lines, index))).toEqual(groups)
})

test('what the combo gives is told by the line, or is what the sale discount leaves of its total', () => {
  const lines = [
    child('a', 5, { comboDiscount: 1.5, total_discount: 2 }),
    child('a', 5, { prorated_discount: 0.5, total_discount: 2 }),
    child('a', 5, { comboDiscount: 1.5, total_discount: 2, cancelled: true }),
    { ...alone('a'), total_discount: 2 },
  ]
  // The second line notes no combo part, so it is reckoned: 200 cents less the prorated 50 leave
  // 1.5.
  expect(lines.map(getComboItemDiscount)).toEqual([1.5, 1.5, 0, 0])
  expect(sumComboDiscounts(lines)).toBe(3)
})

test('each sold combo is a row of its own; what was cancelled of it stands alone', () => {
  const lines = [sold('1'), sold('1'), sold('2'), sold('2', true), alone('x')]
  // A number stands for a single row and an array for a group, so the comparison checks the row
  // types too.
  const rows = (grouped: boolean) =>
    groupComboRows(lines, grouped).map(row => (row.type === 'single' ? row.index : row.items.map(item => item.index)))
  expect(rows(true)).toEqual([[0, 1], [2], 3, 4])
  expect(rows(false)).toEqual([0, 1, 2, 3, 4])
})
