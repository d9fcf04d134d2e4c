// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import type { ProductRecord } from '@/type/database'
import * as is from '@/type/sale'

/**
 * A typed number then means the position of the line, so "1" is the line at index 0. Without this
 * setting it would be taken as a product code.
 */
const BY_NUMBER = { general: { selectProductBySequential: true } }
/**
 * F5 opens the choice of a line for a discount; "1" and Enter take the first, and the amount comes
 * next.
 */
const chooseFirstLine = ['F5', '1', 'Enter']

// The digits 100 stand for 1,00, typed but not confirmed. The scan must neither apply them nor add
// its own digits to the amount: the question stays open with an empty input line, and the discount
// is still 0.
test('a barcode scanned over a discount gives nothing away', async () => {
  const { type, scan, fill, sale } = await openKeyboard({ settings: BY_NUMBER })
  await fill({ productList: [makeLine()] })
  await type([...chooseFirstLine, ...'100'])
  await scan('7891000000106')
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE, interactiveHumanOut: '' })
  expect(sale().productList.map(line => line.total_discount)).toEqual([0])
})

/**
 * Without this permission, Enter on an amount brings up the question for a supervisor, which the
 * test then lets fail.
 */
const OPERATOR_ALONE = { can_apply_discount_item: 0 as const }
/**
 * Each way ends without a granted amount. The digits are cents: 600 is 6,00, and 99999 is 999,99,
 * far above the item limit of 100 set below.
 */
const WAYS_OUT: { name: string; keys: readonly string[]; operator?: typeof OPERATOR_ALONE }[] = [
  { name: 'Esc', keys: [...'600', 'Escape', 'Escape'] },
  { name: 'all digits taken back', keys: ['6', 'Backspace', 'Enter'] },
  { name: 'a digit, then another unit', keys: ['6', 'p', 'Escape', 'Escape'] },
  { name: 'no supervisor', keys: [...'600', 'Enter'], operator: OPERATOR_ALONE },
  { name: 'an amount that no line may have', keys: [...'99999', 'Enter', 'Enter', 'Escape', 'Escape'] },
]
/** 5,00 of discount on the whole combo, and a surcharge of 1,00 on a line of its own. */
const COMBO = { comboInstanceUuid: 'c', idproductcombo: '106', comboDiscount: 1, price: 20 }
/**
 * Each combo line carries 3,50: its comboDiscount of 1,00 and half of the 5,00 given on the whole
 * combo. An entry that mixed up the two parts would show in these numbers.
 */
const GIVEN = [
  makeLine({ total_discount: 5, unit_discount: 5, total_surcharge: 1, unit_surcharge: 1, prorated_surcharge: 0 }),
  makeLine({ ...COMBO, total_discount: 3.5, unit_discount: 3.5 }),
  makeLine({ ...COMBO, total_discount: 3.5, unit_discount: 3.5 }),
]
for (const { name, keys, operator } of WAYS_OUT) {
  test(`what is typed and not granted leaves each line what it had: ${name}`, async () => {
    const settings = { general: { ...BY_NUMBER.general, maxItemTotal: 100 }, store: { maxDiscountPercent: 30 } }
    const { type, fill, sale, getState } = await openKeyboard({ settings, operator })
    await fill({ productList: GIVEN })
    // A plain line, a line inside a combo and a surcharge run one after another on the same sale,
    // so a change left behind by one round also fails the next.
    for (const [question, line] of [
      [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION, '1'],
      [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION, '3'],
      [is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION, '1'],
    ] as const) {
      await fill({ saleStatus: question })
      await type([line, 'Enter', ...keys])
      if (operator) {
        // The question opens asynchronously, so it has to be visible before it can be refused.
        await expect.poll(() => getState().HelperAskPermission.visible).toBe(true)
        getState().HelperAskPermission.fail()
        await fill({ saleStatus: is.STATUS_WAITING_PRODUCT })
      }
      expect(sale().productList).toEqual(GIVEN)
    }
  })
}

// The lines cost 50 and 10, together 60. On the first, 5 % is 2,50 and 10 % is 5,00, which gives
// 57,50 and 55 for the discount, 62,50 and 65 for the surcharge.
for (const { what, status, totals } of [
  { what: 'discount', status: is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION, totals: [57.5, 55] },
  { what: 'surcharge', status: is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION, totals: [62.5, 65] },
] as const) {
  test(`a ${what} in percent is corrected with the same keys, and Enter alone keeps it`, async () => {
    const { type, fill, sale } = await openKeyboard({ settings: BY_NUMBER })
    await fill({ productList: [makeLine({ price: 50 }), makeLine()], selectedProductListIndex: 1, saleStatus: status })
    await type(['ArrowUp', 'Enter', 'p', ...'500', 'Enter'])
    await expect.poll(() => sale().totalFinal).toEqual(totals[0])
    // The key for the unit is not pressed again: 1000 has to be read as 10,00 %, because the line
    // was last given a percentage. The empty entry then leaves the total as it is.
    for (const typed of ['1000', '']) {
      await fill({ saleStatus: status })
      await type(['ArrowUp', 'Enter', ...typed, 'Enter'])
      await expect.poll(() => [sale().saleStatus, sale().totalFinal]).toEqual([is.STATUS_WAITING_PRODUCT, totals[1]])
    }
  })
}

test.each([
  { name: 'cents', useCommaForCents: false, digits: '1000' },
  { name: 'a comma', useCommaForCents: true, digits: '10' },
])(
  'digits typed behind the key for the unit begin anew, where $name is typed',
  async ({ useCommaForCents, digits }) => {
    const { type, fill, sale } = await openKeyboard({
      settings: { general: { ...BY_NUMBER.general, useCommaForCents } },
    })
    // The surcharge of 5,00 already there is what the new digits must replace and not extend.
    const productList = [makeLine({ price: 50, total_surcharge: 5, unit_surcharge: 5 })]
    await fill({ productList, saleStatus: is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION })
    await type(['1', 'Enter', 'p', ...digits])
    expect(sale().interactiveHumanOut).toBe('Acréscimo % 10,00')
    // Pressed twice, the key returns to percent. 10 % of 50 is 5,00 and makes 55; the same 10
    // taken as an amount would make 60.
    await type(['p', 'p', 'Enter'])
    await expect.poll(() => sale().totalFinal).toBe(55)
  },
)

test('the code of a dish means the one sold alone, not that of a combo', async () => {
  const { type, fill, sale } = await openKeyboard()
  const burger = { product_code: '201', price: 12 }
  // The combo line comes first on purpose: a plain search by code would stop there and cancel the
  // wrong one.
  await fill({ productList: [makeLine({ ...burger, comboInstanceUuid: 'combo' }), makeLine(burger)] })
  await type(['F3', ...'201', 'Enter', 'Enter'])
  await expect.poll(() => sale().productList.map(line => line.cancelled)).toEqual([false, true])
})

// A typed 0 differs from an empty entry, which keeps the old discount. Here the 2,00 goes and the
// line costs its full 10,00 again.
test('a discount of 0 takes the old one away and leaves nothing on the input line', async () => {
  const { type, fill, sale } = await openKeyboard({ settings: BY_NUMBER })
  await fill({ productList: [makeLine({ total_discount: 2, unit_discount: 2 })] })
  await type([...chooseFirstLine, '0', 'Enter'])
  await expect.poll(() => sale().totalFinal).toEqual(10)
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, interactiveHumanIn: '' })
})

test('more than the line costs is refused, and corrected on the spot', async () => {
  const { type, fill, sale } = await openKeyboard({ settings: BY_NUMBER })
  await fill({ productList: [makeLine(), makeLine()] })
  // This is 100,00 on a line of 10,00. The 250 below is typed without clearing anything, so the
  // refused digits must already be out of the way; 20 less 2,50 is 17,50.
  await type([...chooseFirstLine, ...'10000', 'Enter'])
  await expect.poll(() => sale().interactiveError).toEqual('Desconto maior que o valor total do item')
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE, totalFinal: 20 })
  await type([...'250', 'Enter'])
  await expect.poll(() => sale().totalFinal).toEqual(17.5)
})

test('Enter on a line with nothing but its part of a delivery fee makes no surcharge of that', async () => {
  const { type, fill, sale } = await openKeyboard({ settings: BY_NUMBER })
  // The whole surcharge of 4,00 is delivery fee. Were it kept as a surcharge of the line as well,
  // the total would no longer be 10 + 4.
  const fee = { total_surcharge: 4, prorated_surcharge: 4, prorated_delivery_fee: 4 }
  await fill({ productList: [makeLine(fee)], saleStatus: is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION })
  await type(['1', 'Enter', 'Enter'])
  await expect.poll(() => sale().saleStatus).toEqual(is.STATUS_WAITING_PRODUCT)
  expect(sale()).toMatchObject({ totalDeliveryFee: 4, totalFinal: 14 })
})

// The limit of 10 % allows 1,00 on this line. Going from 5,00 down to 4,00 passes all the same,
// but then 4,00 is the discount there, and 4,01 is a raise that the limit refuses.
test('a smaller discount than the one there needs nobody, even above the limit', async () => {
  const { type, fill, sale } = await openKeyboard({
    settings: { ...BY_NUMBER, store: { maxDiscountPercent: 10 } },
  })
  await fill({ productList: [makeLine({ total_discount: 5, unit_discount: 5 })] })
  await type([...chooseFirstLine, ...'400', 'Enter'])
  await expect.poll(() => sale().totalFinal).toEqual(6)
  await type([...chooseFirstLine, ...'401', 'Enter'])
  await expect.poll(() => sale().interactiveError).toEqual('Desconto excede o percentual máximo permitido.')
})

test('the arrows begin at the first line, and each line is a step', async () => {
  const { type, fill, sale } = await openKeyboard({ settings: { general: { showComboParentOnSale: true } } })
  const combo = { comboInstanceUuid: 'c', idproductcombo: '106' }
  await fill({ productList: [makeLine(), makeLine(combo), makeLine(combo)], selectedProductListIndex: null })
  // Without a selection the walk starts as if from index 0, so the first ArrowDown gives 1. At
  // both ends the index stays put and does not wrap round.
  const walked = []
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp', 'ArrowUp']) {
    await type([key])
    walked.push(sale().selectedProductListIndex)
  }
  expect(walked).toEqual([1, 2, 2, 1, 0, 0])
})

test('Enter alone means the selected line, and nothing without a selection', async () => {
  const { type, fill, sale } = await openKeyboard()
  await fill({ productList: [makeLine(), makeLine()], selectedProductListIndex: null })
  // Nothing is typed and nothing selected, so Enter finds no line and the question stays open.
  await type(['F5', 'Enter'])
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION)
  await fill({ selectedProductListIndex: 1 })
  await type(['Enter', ...'050', 'Enter'])
  await expect.poll(() => sale().productList.map(line => line.total_discount)).toEqual([0, 0.5])
})

// The metre has two decimals: 3370 is 33,70 and not 3,370, even where the settings ask for a typed
// comma. A comma typed all the same changes nothing.
test.each([
  { keys: '3370', quantity: 33.7 },
  { keys: '3370', quantity: 33.7, useCommaForCents: true },
  { keys: '33,70', quantity: 33.7, useCommaForCents: true },
])('$keys of cable are $quantity m', async ({ keys, quantity, useCommaForCents = false }) => {
  const { type, lines, fill } = await openKeyboard({ settings: { general: { useCommaForCents } } })
  const product = {
    idproduct: 'cabo',
    name: 'CABO FLEXIVEL',
    price: 6.9,
    unit: 'MT',
    fractional_sale: 1,
  } as ProductRecord
  await fill({ product, productPrice: 6.9, productQuantity: null, saleStatus: is.STATUS_WAITING_PRODUCT_WEIGHT })
  await type([...keys, 'Enter'])
  await expect.poll(lines).toEqual([`${quantity} x 6.9 CABO FLEXIVEL`])
})

// The new digits replace the old quantity, whether that was larger or smaller than the new one;
// the editing index makes this a correction of the line and not a new one.
test.each([100, 0.6])('corrected from %d m, 6000 is 60 m of cable', async quantity => {
  const { type, fill, sale } = await openKeyboard()
  await fill({
    productList: [makeLine({ unit: 'MT', quantity })],
    saleStatus: is.STATUS_WAITING_PRODUCT_QUANTITY,
    selectedProductListEditingIndex: 0,
  })
  await type([...'6000', 'Enter'])
  await expect.poll(() => sale().productList).toMatchObject([{ quantity: 60 }])
})
