/*
 * Exercises reading, checking and composing scale labels, the price arithmetic and the weighing
 * state machine. The first import puts an in-memory IndexedDB into the global scope, so it has to
 * stay ahead of the import of the database. Products and codes are stored once before the tests,
 * and the label-reading tests look them up there. The other tests pass plain values through pure
 * functions and share no state.
 */
import 'fake-indexeddb/auto'
import { beforeAll, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import {
  type BalanceSettings,
  composeBalanceLabel,
  computeBalanceLabelValues,
  isBalanceLabelLayoutValid,
  isParsableBalanceLabel,
  parseBalanceLabel,
  validateBalanceLabelLayout,
} from './scaleLabel'
import { INITIAL_WEIGHING, nextWeighingState } from './weighing'

/** Places the fields as "product start, length, quantity start, length, total start, length". */
function layout(...places: (number | string | null)[]): BalanceSettings {
  // A place left out becomes undefined and still replaces the default, because these properties
  // come after the spread: `layout(2, 5, 7, 3)` has no total field at all.
  const [codeProductStart, codeProductLength, codeQuantityStart, codeQuantityLength, codeTotalStart, codeTotalLength] =
    places
  return {
    ...DEFAULT_SETTINGS.balance,
    codeProductStart,
    codeProductLength,
    codeQuantityStart,
    codeQuantityLength,
    codeTotalStart,
    codeTotalLength,
  }
}
/**
 * Here the weight runs up to position 13, so these labels carry no check digit: '2000123012345'
 * ends in 012345, which is 12.345 kg.
 */
const DEFAULT = DEFAULT_SETTINGS.balance
/**
 * Code in positions 2 to 6, price in 7 to 12, and no weight, so the weight has to be worked out
 * from the price.
 */
const WITH_TOTAL = layout(2, 5, null, null, 7, 6)

// The records are built to collide: the can and the ham share PLU 123, but the can is not sold by
// weight, so the lookup must pass over it and go on to the ham.
beforeAll(async () => {
  const product = { active: 1, weight_balance: 1, unit: 'KG' }
  await db.product.bulkPut([
    { ...product, idproduct: 'ham', name: 'Presunto', price: 12.34 },
    { ...product, idproduct: 'offer', name: 'Queijo', price: 50, offer_price: 40 },
    { ...product, idproduct: 'cake', name: 'Bolo', unit: 'UN', price: 5 },
    { ...product, idproduct: 'can', name: 'Lata', weight_balance: 0, price: 3 },
    { ...product, idproduct: 'zero', name: 'Zero', price: 1 },
  ])
  // The EAN codes of the offer are stored with leading zeros. A label yields '123' or '0', which
  // matches them only through `normalizedcode`.
  await db.productcode.bulkPut([
    { idproductcode: '1', idproduct: 'can', codetype: 'plu', code: '123' },
    { idproductcode: '2', idproduct: 'ham', codetype: 'plu', code: '123' },
    { idproductcode: '3', idproduct: 'cake', codetype: 'plu', code: '45' },
    { idproductcode: '4', idproduct: 'offer', codetype: 'ean13', code: '0000123', normalizedcode: '123' },
    { idproductcode: '5', idproduct: 'zero', codetype: 'plu', code: '0' },
    { idproductcode: '6', idproduct: 'offer', codetype: 'ean13', code: '00000', normalizedcode: '0' },
  ])
})

// In the two price cases positions 7 to 12 hold cents: 001234 is 12.34, at 12.34 per kilogram 1
// kg; 001000 is 10.00, at the offer price of 40 it is 0.25 kg, where the regular price of 50 would
// give 0.2. In 'digits only' the code field holds ABC123, so no code is reported, yet the weight
// is still read.
test.each([
  ['the weight of the default layout', DEFAULT, '2000123012345', { code: '123', quantity: 12.345, product: 'ham' }],
  ['units of what is sold by the unit', DEFAULT, '2000045000003', { code: '45', quantity: 3, product: 'cake' }],
  ['a product code of zeros', DEFAULT, '2000000000500', { code: '0', quantity: 0.5, product: 'zero' }],
  [
    'a product code of zeros, found by EAN first',
    { ...DEFAULT, preferEanOverPlu: true },
    '2000000000500',
    { code: '0', quantity: 0.5, product: 'offer' },
  ],
  ['a product that nobody knows', DEFAULT, '2009999000500', { code: '9999', quantity: 0.5 }],
  [
    'the weight from the price',
    WITH_TOTAL,
    '2001230012340',
    { code: '123', total: 12.34, quantity: 1, product: 'ham' },
  ],
  [
    'the weight from the offer, found by EAN first',
    { ...WITH_TOTAL, preferEanOverPlu: true },
    '2001230010000',
    { code: '123', total: 10, quantity: 0.25, product: 'offer' },
  ],
  ['digits only', DEFAULT, '2ABC123001000', { quantity: 1 }],
  ['no label', DEFAULT, '7891000000106', {}],
])('reads %s', async (_name, balance, code, expected) => {
  const { product, productcode, ...label } = await parseBalanceLabel({ HelperSettings: { balance } }, code)
  expect({ ...label, ...(product && { product: product.idproduct }) }).toEqual(expected)
  // The code record must belong to the product found; when no product is found, both sides are
  // undefined.
  expect(productcode?.idproduct).toBe(product?.idproduct)
})

test('the check digit counts only where no field covers it', () => {
  // The second layout ends at 8 + 5 - 1 = 12 and just leaves position 13 free. The third shows
  // that numeric strings count as numbers, while '' and null place no field.
  expect([DEFAULT, layout(2, 6, 8, 5), layout('2', '5', '7', '5', '', null)].map(isBalanceLabelLayoutValid)).toEqual([
    false,
    true,
    true,
  ])
})

test('labels are read only when the settings say so', () => {
  expect(isParsableBalanceLabel('2000123012345', DEFAULT)).toBe(true)
  expect(isParsableBalanceLabel('2000123012345', { ...DEFAULT, parseLabel: false })).toBe(false)
  // Twelve digits are one short of a label, even with the right prefix.
  expect(isParsableBalanceLabel('200012301234', DEFAULT)).toBe(false)
})

// A null message marks a layout that is accepted. In the last row the code covers 2 to 7 and the
// total 6 to 9, so they share positions 6 and 7; the row before it ends at 13, on the check digit.
test.each([
  [layout(2, 5, 7, 3, 10, 3), null],
  [layout(2, 5, null, null, '7', '6'), null],
  [layout(null, 5), 'Configure o início e o tamanho do campo "código do produto"'],
  [layout(2, 5, 7, 3), 'Configure o início e o tamanho do campo "valor total"'],
  [layout(2, 5, 7.5, 3, 10, 3), 'tamanho do campo "quantidade" precisam ser números inteiros positivos'],
  [layout(1, 5, null, null, 7, 6), 'O campo "código do produto" precisa ficar entre as posições 2 e 12'],
  [layout(2, 5, 7, 3, 10, 4), 'O campo "valor total" precisa ficar entre as posições 2 e 12'],
  [layout(2, 6, null, null, 6, 4), 'O campo "valor total" está sobrepondo outro campo'],
])('a layout is refused in words', (balance, message) => {
  const problem = validateBalanceLabelLayout(balance)
  if (message === null) expect(problem).toBeNull()
  else expect(problem).toContain(message)
})

test('a composed label is read back', async () => {
  // The code is reduced to 123 and padded to 00123, the total to 001234. The 1000 grams are
  // dropped, as this layout has no field for them.
  const label = composeBalanceLabel(WITH_TOTAL, { code: '000123', quantityGrams: 1000, totalCents: 1234 })
  expect(label).toMatch(/^200123001234\d$/)
  expect(await parseBalanceLabel({ HelperSettings: { balance: WITH_TOTAL } }, label)).toMatchObject({ total: 12.34 })
})

// Values are refused, never cut: 1250 needs four digits where three are reserved. 'abc' becomes
// NaN and -1 has a sign, so both fail the digits-only check before their length matters.
test.each([
  [
    layout(2, 5, 7, 3, 10, 3),
    { code: '000045', quantityGrams: 1250, totalCents: 999 },
    '"quantidade" (1250) não cabe nos 3',
  ],
  [layout(2, 5, 7, 5, 12, 1), { code: '45', quantityGrams: 500, totalCents: 10 }, '"valor total" (10) não cabe nos 1'],
  [
    WITH_TOTAL,
    { code: 'abc', quantityGrams: 1, totalCents: 1 },
    'Valor inválido para o campo "código do produto": NaN.',
  ],
  [WITH_TOTAL, { code: '1', quantityGrams: 1, totalCents: -1 }, 'Valor inválido para o campo "valor total": -1.'],
])('what does not fit into a label is refused', (balance, values, message) => {
  expect(() => composeBalanceLabel(balance, values)).toThrow(message)
})

test('half a cent goes up', () => {
  // 650.4 is rounded to 650 before the tare is taken off. The 500 g left, at 1999 cents per
  // kilogram, cost 999.5 cents, which become 1000.
  const weigh = (grossGrams: number, tareGrams: number) =>
    computeBalanceLabelValues({ grossGrams, tareGrams, unitPrice: 19.99 })
  expect(weigh(650.4, 150)).toEqual({ netGrams: 500, totalCents: 1000 })
  expect(weigh(150, 150)).toEqual({ netGrams: 0, totalCents: 0 })
})

test('a plate is given one ticket when it stands still, until it is lifted', () => {
  let state = INITIAL_WEIGHING
  const weigh = (...readings: number[]) =>
    readings.map(grossGrams => {
      // The state outlives each call of `weigh`, so later calls go on from where the earlier ones
      // stopped.
      state = nextWeighingState(state, { grossGrams, tareGrams: 300, minNetGrams: 50 })
      // The flag is shown in place of the phase, so a second 'print' for the same plate would show
      // up in the list.
      return state.print ? 'print' : state.phase
    })
  // 1003 is 3 g away from 1000 and starts the count again; 1005 is 2 g from 1003, within the
  // tolerance, and makes the second steady reading.
  expect(weigh(1000, 1003, 1005, 1005)).toEqual(['weighing', 'weighing', 'print', 'printing'])

  // The state machine does not leave 'printing' by itself: whoever prints has to set the next
  // phase, as is done here.
  state = { ...state, phase: 'printed' }
  // A fork is laid on it, and taken away.
  expect(weigh(1050, 1050, 1005, 1005)).toEqual(Array(4).fill('printed'))
  // 349 less the tare of 300 is 49, below the minimum of 50, so the plate counts as lifted and the
  // next one can get its ticket.
  expect(weigh(349, 900, 900)).toEqual(['idle', 'weighing', 'print'])
})
