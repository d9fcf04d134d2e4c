/** What a code, a label, a name or an amount of money becomes at the counter. */

import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

const CAN = '7891000000106'
/**
 * Holds twelve cans, so two packs enter as a quantity of 24.
 */
const PACK_OF_CANS = '17891000000103'
const BAG_OF_RICE = '37891000000206' // three units
const F8 = 119
const INSERT = 45

let terminal: Terminal
const sale = () => terminal.state('SceneSale')
const lines = async () =>
  (await sale()).productList.map(({ quantity, price, product_name }) => `${quantity} x ${price} ${product_name}`)

/**
 * The lines are counted before the code is typed, so it works on a sale that already has some. One
 * code may add several: a combo enters as its children, and an amount may split into two prices.
 */
async function enter(code: string, expectedLines = 1): Promise<void> {
  const { productList } = await sale()
  await terminal.type(code)
  await terminal.press('Enter')
  await terminal.reachLines(productList.length + expectedLines)
}

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    settings: { hotkey: { SELL_BY_TOTAL_VALUE: F8, EDIT_PRODUCT: INSERT } },
  })
}, 120_000)
afterAll(() => terminal?.close())
// The Enter confirms the cancellation. The tests share one terminal, and waiting for zero lines
// keeps a late cancellation from reaching into the next one.
afterEach(async () => {
  await terminal.action('CANCEL_OPEN_SALE')
  await terminal.press('Enter')
  await terminal.reachLines(0)
})

test('codes of units, packs and with leading zeros; a wrong one sells nothing', async () => {
  await terminal.scan(CAN)
  await terminal.reachLines(1)
  await terminal.type('2')
  await terminal.press('NumpadMultiply')
  await enter(PACK_OF_CANS)
  await enter('000101')
  expect(await lines()).toEqual([
    '1 x 4.5 REFRIGERANTE LATA',
    '24 x 4.5 REFRIGERANTE LATA',
    '1 x 4.5 REFRIGERANTE LATA',
  ])
  // 1 + 24 + 1 = 26 cans at 4,50.
  await terminal.see('117,00')

  await terminal.type('105')
  await terminal.press('Enter')
  await terminal.see(/Produto inativo no cadastro: BALA ANTIGA \(código 105\)/i)
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect(await lines()).toHaveLength(3)
})

test('an amount of money becomes units that add up to it, or a weight', async () => {
  // The amount is asked for first and waits for the code that follows, so the status has to be
  // back at the product before the code is entered.
  const sellFor = async (cents: string, code: string, expectedLines: number) => {
    await terminal.action('SELL_BY_TOTAL_VALUE')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT_TOTAL_VALUE')
    await terminal.type(cents)
    await terminal.press('Enter')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
    await enter(code, expectedLines)
  }
  // 10,00 over three units is 3,33 each with one cent left over. One unit takes that cent, hence
  // two lines: 3.34 + 2 x 3.33 = 10.00.
  await sellFor('1000', BAG_OF_RICE, 2)
  // 5,00 at 39,90 a kilo is 0.1253, kept to three places as 0.125. That costs 4,99, so the sale
  // shows 14,99 and not 15,00.
  await sellFor('500', '45', 1)
  expect(await lines()).toEqual(['1 x 3.34 ARROZ 5KG', '2 x 3.33 ARROZ 5KG', '0.125 x 39.9 QUEIJO PRATO'])
  await terminal.see('14,99')
})

test('a line that is in the sale gets another quantity and another price', async () => {
  await enter('101')
  // The quantity is typed in units and the price in cents, so 3 and 400 make 3 x 4.
  for (const [option, field, typed] of [
    ['1', 'QUANTITY', '3'],
    ['2', 'PRICE', '400'],
  ] as const) {
    await terminal.action('EDIT_PRODUCT')
    await terminal.see('Editar produto')
    await terminal.press(option)
    await terminal.reachStatus(`STATUS_WAITING_PRODUCT_${field}`)
    await terminal.type(typed)
    await terminal.press('Enter')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  }
  expect(await lines()).toEqual(['3 x 4 REFRIGERANTE LATA'])
})

test('a combo enters as its children, a name finds its product', async () => {
  await enter('106', 2)
  expect(await lines()).toEqual(['1 x 10.91 HAMBURGUER', '1 x 9.09 SUCO'])
  await terminal.type('refri lata')
  // Enter takes what the search has found, so it waits until the result has narrowed to one
  // product.
  await terminal.reach('SceneSale', ({ searchProductResult }) => searchProductResult.length === 1)
  await terminal.press('Enter')
  await terminal.reachLines(3)
  // The children share the price of the combo, 10.91 + 9.09 = 20.00, and the can adds 4.50.
  expect((await sale()).totalFinal).toBe(24.5)
})
