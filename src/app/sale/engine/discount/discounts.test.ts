/*
 * Runs item, combo, sale and voucher discounts, and item surcharges, through a test sale, and
 * reads the outcome from its state. Most tests follow one path: fill the sale with lines, choose
 * one, dispatch the thunk, then compare totals, status or error text. Where a permission is
 * needed, the test plays the supervisor by calling success or fail on the permission state. The
 * last test leaves the store out and checks the spreading of a discount on random lines, in whole
 * cents.
 */
import fc from 'fast-check'
import { expect, test, vi } from 'vitest'
import { applyDocumentDiscount } from '@/payment/pricing/applyDocumentDiscount'
import { spreadDocumentDiscount } from '@/payment/pricing/spreadDocumentDiscount'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import { applySaleDiscount } from './applySaleDiscount'
import { applyItemDiscount } from './itemDiscount'
import { applyItemSurcharge, cancelItemSurchargeEntry } from './itemSurcharge'

/**
 * The same record is stored as a user and handed to success as the one who allows. Its 50 % lies
 * above the 10 % that the store sets in the cases below, so it can release what the operator may
 * not give.
 */
const SUPERVISOR = { iduser: 'sup', name: 'Sup', active: 1, can_apply_discount_item: 1, max_discount_percent: 50 }

/**
 * With asks, given is what stands before anybody allows more, and value is what stands afterwards.
 * Without error, the error text must be empty.
 */
const CASES: {
  name: string
  line?: Partial<SaleProduct>
  value: number
  given: number
  error?: string
  asks?: boolean
}[] = [
  { name: 'the limit is 10 % of the sale', value: 10, given: 10 },
  { name: 'a cent more asks for a higher limit', value: 10.01, given: 0, asks: true },
  {
    name: 'a promotion leaves less to discount',
    line: { unit_promotion: 95, total_promotion: 95 },
    value: 5.01,
    given: 0,
    error: 'Com a promoção já aplicada, o desconto máximo deste item é 5,00',
  },
  {
    name: 'nothing costs less than nothing',
    value: 100.01,
    given: 0,
    error: 'Desconto maior que o valor total do item',
  },
  {
    name: 'a price already lowered by hand counts',
    line: { price: 95, price_before_manual_edit: 100 },
    value: 5,
    given: 5,
  },
  {
    name: 'and leaves the rest of the limit',
    line: { price: 95, price_before_manual_edit: 100 },
    value: 6,
    given: 0,
    asks: true,
  },
]
// Every case starts from one line of 100, so a discount in reais is also its percentage. A
// promotion of 95 leaves 5,00, and 5,01 is refused with that maximum. A price cut by hand from 100
// to 95 has already given 5: another 5 reaches the 10 % exactly, while 6 would make 11 %.
for (const { name, line, value, given, error = '', asks = false } of CASES) {
  test(`item discount: ${name}`, async () => {
    const { dispatch, fill, sale, getState } = await openTestSale({
      settings: { store: { maxDiscountPercent: 10 } },
      records: { user: [SUPERVISOR] },
    })
    // The fields of the case come last, so that its price replaces the 100.
    await fill({ productList: [makeLine({ price: 100, ...line })], selectedProductListIndex: 0 })
    await dispatch(applyItemDiscount(value))
    // Polled, since applyItemDiscount does not await the permission that it asks for: its promise
    // can settle before the request for a higher limit shows.
    await expect.poll(() => getState().HelperAskPermission.visible).toBe(asks)
    expect(sale()).toMatchObject({ totalDiscount: given, interactiveError: error })
    // A case that asks goes on: the supervisor releases it, and only then does the full value
    // reach the line.
    if (!asks) return
    await getState().HelperAskPermission.success(SUPERVISOR, { scanned: false })
    await expect.poll(() => sale().totalDiscount).toBe(value)
  })
}

// The combo's own 2 off each line leaves 20 and 10, so 10 % is 3,00, which splits into 2 and 1. On
// top of the 2 that each line keeps, that makes 4 and 3. The line between them is outside the
// combo and stays at 0, and choosing the last line reaches the first one too.
test('a discount in percent on a combo lies on all its lines', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  const combo = { comboInstanceUuid: 'c', idproductcombo: '106', comboDiscount: 2, total_discount: 2 }
  await fill({
    productList: [makeLine({ ...combo, price: 22 }), makeLine(), makeLine({ ...combo, price: 12 })],
    selectedProductListIndex: 2,
    typeOfValueEntered: 'percent',
  })
  await dispatch(applyItemDiscount(10))
  expect(sale().productList.map(line => line.total_discount)).toEqual([4, 0, 3])
})

// The bound itself is allowed: 100 + 20 is 120. One cent more is refused, and the total stays at
// 120 because the surcharge granted in the first round remains on the line.
test('an item surcharge is bounded by what one item may cost', async () => {
  const { dispatch, fill, sale } = await openTestSale({ settings: { general: { maxItemTotal: 120 } } })
  await fill({ productList: [makeLine({ price: 100 })] })
  for (const { value, total } of [
    { value: 20, total: 120 },
    { value: 20.01, total: 120 },
  ]) {
    // Chosen anew in each round, because a granted surcharge clears the selection.
    dispatch(updateSaleReducer({ selectedProductListIndex: 0 }))
    await dispatch(applyItemSurcharge(value))
    expect(sale().totalFinal).toBe(total)
  }
  expect(sale().interactiveError).toMatch('acima do limite do caixa')
})

// The first line has no prorated part, so its 3 goes entirely. The second has only the fee of 4,
// which stays, and the sale ends at 10 + 10 + 4 = 24.
test("a surcharge of 0 takes the line's own away, and leaves it the sale's delivery fee", async () => {
  const { dispatch, fill, sale } = await openTestSale()
  const fee = { total_surcharge: 4, prorated_surcharge: 4, prorated_delivery_fee: 4 }
  await fill({ productList: [makeLine({ total_surcharge: 3, unit_surcharge: 3 }), makeLine(fee)] })
  for (const selectedProductListIndex of [0, 1]) {
    dispatch(updateSaleReducer({ selectedProductListIndex, saleStatus: 'STATUS_WAITING_PRODUCT_SURCHARGE_VALUE' }))
    await dispatch(applyItemSurcharge(0))
    expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT')
  }
  expect(sale().productList.map(line => line.total_surcharge)).toEqual([0, 4])
  expect(sale().totalFinal).toBe(24)
})

// Both ways out are tried, a denied permission and then a cancelled entry. Neither may touch the
// line, so the total remains 10 + 4.
test('who gives up a surcharge, or may not give one, leaves the delivery fee on the line', async () => {
  const { dispatch, fill, sale, getState } = await openTestSale({ operator: { can_apply_discount_item: 0 } })
  const fee = { total_surcharge: 4, prorated_surcharge: 4, prorated_delivery_fee: 4, prorated_surcharge_percent: false }
  await fill({ productList: [makeLine(fee)], selectedProductListIndex: 0 })
  await dispatch(applyItemSurcharge(3))
  getState().HelperAskPermission.fail()
  await dispatch(cancelItemSurchargeEntry())
  expect(sale()).toMatchObject({ totalDeliveryFee: 4, totalFinal: 14 })
})

// Half of 100 is exactly the supervisor's 50 % and far above the operator's 5 %. It passes without
// a second request because the user who allowed it is the one measured.
test('the limit is that of who allows the discount, not of who types it', async () => {
  const operator = { can_apply_discount_item: 0 as const, max_discount_percent: 5 }
  const { dispatch, fill, sale, getState } = await openTestSale({ operator, records: { user: [SUPERVISOR] } })
  await fill({ productList: [makeLine({ price: 100 })], selectedProductListIndex: 0 })
  await dispatch(applyItemDiscount(50))
  await getState().HelperAskPermission.success(SUPERVISOR, { scanned: true })
  await expect.poll(() => sale().totalFinal).toBe(50)
})

// The two lines keep 2,00 each of the combo, which is the 4 in the sum. The 0,50 on each line
// gives way to the new discount, and going from 3 down to 1 shows that a new value replaces the
// last one instead of adding to it.
test('a combo of an older sale keeps what it gives while its discount is changed', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  // 2,00 of the combo, 0,50 of a discount on that whole sale.
  const combo = { idproductcombo: '106', total_discount: 2.5, prorated_discount: 0.5 }
  await fill({ productList: [makeLine({ ...combo, idproduct: 'a' }), makeLine({ ...combo, idproduct: 'b' })] })
  for (const value of [3, 1]) {
    dispatch(updateSaleReducer({ selectedProductListIndex: 0 }))
    await dispatch(applyItemDiscount(value))
    expect(sale().totalDiscount).toBe(4 + value)
  }
})

// Ten over three equal lines leaves a cent, which the first line takes. The 6 replaces that 10, so
// 24 of 30 remain. A discount of the full 30 still leaves 0,01 to pay, while 30,01 is refused.
test('a sale discount replaces the last one, and never gives the sale away', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine(), makeLine(), makeLine()] })
  await dispatch(applySaleDiscount(10))
  expect(sale().productList.map(line => line.total_discount)).toEqual([3.34, 3.33, 3.33])
  await dispatch(applySaleDiscount(6))
  expect(sale()).toMatchObject({ totalDiscount: 6, totalFinal: 24 })
  await dispatch(applySaleDiscount(30))
  expect(sale().totalFinal).toBe(0.01)
  await dispatch(applySaleDiscount(30.01))
  expect(sale().interactiveError).toBe('Desconto maior que o valor total')
})

// The 4 already on the first line is kept: 4 + 3 = 7 off a sale of 20.
test('a voucher comes on top of the discounts that are there', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine({ total_discount: 4 }), makeLine()] })
  await dispatch(applyDocumentDiscount(3, true, true))
  expect(sale()).toMatchObject({ totalDiscount: 7, totalFinal: 13 })
})

// The sale of a case is spread over the default one, so cancelled lines replace the ordinary line,
// whereas a service order is added beside it.
test.each([
  { name: 'a product that is not in the sale', filter: ['gone'], reason: 'FILTRO_SEM_ITENS' },
  { name: 'cancelled lines alone', sale: { productList: [makeLine({ cancelled: true })] }, reason: 'SEM_ITENS' },
  { name: 'a service order', sale: { serviceOrder: { idserviceorder: '7', code: 7 } }, reason: 'OS_CARREGADA' },
])('$name takes no discount', async ({ sale, filter, reason }) => {
  const { dispatch, fill } = await openTestSale()
  await fill({ productList: [makeLine()], ...sale })
  const done = vi.fn()
  await dispatch(applyDocumentDiscount(3, true, true, filter, done))
  // Comparing the whole list of calls also proves that done runs exactly once.
  expect(done.mock.calls).toEqual([[{ applied: false, reason }]])
})

// A discount of 3 on a sale of 10 is 30 %, against a limit of 10 %, and no user with a higher one
// is put in the records. The status shows that the operator is back at typing the sale discount.
test('a sale discount above the limit, which nobody may allow, is refused with its reason', async () => {
  const { dispatch, fill, sale } = await openTestSale({ settings: { store: { maxDiscountPercent: 10 } } })
  await fill({ productList: [makeLine()] })
  const done = vi.fn()
  await dispatch(applyDocumentDiscount(3, false, false, [], done))
  await expect.poll(() => done.mock.calls).toEqual([[{ applied: false, reason: 'TETO_DO_DESCONTO' }]])
  expect(sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_SALE_DISCOUNT', totalFinal: 10 })
})

// Amounts are drawn as whole numbers of cents and divided by 100, so that no input has a fraction
// of a cent.
test('a discount is given to the cent, and no line gives more than it is worth', () => {
  const cents = (max: number) => fc.integer({ min: 0, max }).map(value => value / 100)
  const line = fc
    .record({
      price: cents(100_000),
      quantity: fc.integer({ min: 1, max: 9 }),
      promotion: cents(500),
      discount: cents(500),
    })
    .map(({ price, quantity, promotion, discount }) => {
      // A line that starts out with more taken off than it costs would break the rule under test
      // before the spread runs. Promotion is therefore held to the line's price, and discount to
      // what the promotion leaves.
      const total_promotion = Math.min(promotion, price * quantity)
      const room = toCents(price * quantity) - toCents(total_promotion)
      return makeLine({ price, quantity, total_promotion, total_discount: Math.min(toCents(discount), room) / 100 })
    })
  fc.assert(
    fc.property(
      fc.array(line, { minLength: 1, maxLength: 12 }),
      cents(200_000),
      fc.boolean(),
      (lines, value, addToCurrent) => {
        const sum = (read: (line: SaleProduct) => number) => lines.reduce((total, each) => total + read(each), 0)
        const gross = sum(each => toCents(each.price * each.quantity))
        const taken = sum(each => toCents(each.total_discount) + toCents(each.total_promotion))
        const request = {
          value,
          addToCurrent,
          idproducts: [],
          totalItems: gross / 100,
          totalFinal: (gross - taken) / 100,
        }
        const spread = spreadDocumentDiscount({ ...request, productList: lines })
        // Discounts that are already there are not subtracted: whether replaced or added to, they
        // count within this same room.
        const room = gross - sum(each => toCents(each.total_promotion))
        // Without a result nothing is given, and the total expected below falls back to 0 as well.
        const given = spread?.productList.reduce((total, each) => total + toCents(each.total_discount), 0) ?? 0
        expect(given).toBe(Math.min(spread?.totalCents ?? 0, room))
        for (const each of spread?.productList ?? []) {
          const worth = toCents(each.price * each.quantity) - toCents(each.total_promotion)
          expect(toCents(each.total_discount)).toBeLessThanOrEqual(worth)
        }
      },
    ),
  )
})
