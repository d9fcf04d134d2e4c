// @vitest-environment jsdom

import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { AppThunk } from '@/core/store'
import { valueGetterCancel } from '@/core/valueGetter/valueGetter'
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { applyPriceListsToSale } from '@/payment/customer/loyaltyPrices'
import { addPayment } from '@/payment/entry/addPayment'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { netLineTotals } from '@/payment/finalize/buildDocumentLines'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { applyDocumentDiscount } from '@/payment/pricing/applyDocumentDiscount'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { billBudget } from '@/sale/engine/document/billBudget'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleCommandRunning } from '@/sale/engine/state/runSaleCommand'
import { choosePaymentMethod } from '@/sale/input/choosePaymentMethod'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { showStatusPrompt } from '@/sale/input/statusPrompts'
import { restoreSavedSale } from '@/sale/screen/restoreSavedSale'
import { toCents } from '@/sale/totals/splitCents'
import type { PromotionRecord } from '@/type/database'
import { INITIAL_SALE_STATE } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { describeMissingItems } from './describeMissingItems'
import { findNearPromotions } from './findNearPromotions'
import { processPromotionConditions } from './processPromotionConditions'
import { type PromotionState, verifyCondition } from './verifyCondition'

const can = (quantity = 1) => makeLine({ idproduct: 'can', product_name: 'LATA', price: 4.5, quantity })
const canWithIce = () => ({ ...can(), price: 6.5, complements: { Extras: { Gelo: { price: 2, quantity: 1 } } } })
const rice = () => makeLine()
const units = (operator: string, value: unknown, idproduct = 'can') => ({
  rule: 'product_quantity',
  way: 'specific_product',
  inputs: { operator, value, idproduct: [idproduct] },
})
const total = (operator: string, value: string) => ({
  rule: 'document_total',
  way: 'totaldocument',
  inputs: { operator, value },
})
const ANY = { rule: 'product_quantity', way: 'any_product', inputs: { operator: '>=', value: '0.001' } }
const offCan = (way: string, value: unknown, quantity: unknown) => ({
  rule: 'product_discount',
  way,
  inputs: { idproduct: 'can', value, quantity },
})
const priceCan = (price: number, quantity: number) => ({
  rule: 'product_price',
  way: 'specific_product',
  inputs: { idproduct: 'can', price, quantity },
})
const offSale = (way: string, value: unknown) => ({ rule: 'document_discount', way, inputs: { value } })
const promotion = (id: string, conditions: unknown[], results: unknown[], more = {}): PromotionRecord => ({
  idpromotion: id,
  name: id,
  status: 'active',
  conditions: JSON.stringify(conditions),
  results: JSON.stringify(results),
  ...more,
})

test.each([
  { name: '5 % of a can', lines: [can()], result: offCan('percent', '5', '1'), due: 4.27 },
  { name: 'more than the can costs', lines: [rice(), can()], result: offCan('value', '5,00', '1'), due: 10.01 },
  { name: '0,10 on one of 24', lines: [can(24)], result: offCan('value', '0.10', '1'), due: 107.9 },
  { name: 'more than one can costs, on six of them', lines: [can(6)], result: offCan('value', 5, 1), due: 22 },
  { name: 'the same on two lines', lines: [can(), can(5)], result: offCan('value', 5, 1), due: 22 },
  { name: 'a weight', lines: [{ ...can(0.505), price: 39.9 }], result: offCan('percent', 10, 0), due: 18.14 },
  { name: 'a free can beside another', lines: [can(), can()], result: offCan('percent', 100, 1), due: 4.5 },
  {
    name: 'a free can beside a larger one',
    lines: [can(), { ...can(), price: 6 }],
    result: offCan('percent', 100, 1),
    due: 6,
  },
  {
    name: 'half of a can that was nearly given away, and of another',
    lines: [{ ...can(), unit_discount: 4, total_discount: 4 }, can()],
    result: offCan('percent', 50, 0),
    due: 2.26,
  },
  { name: '10 % of 500 beads', lines: [{ ...can(500), price: 0.04 }], result: offCan('percent', 10, ''), due: 18 },
  {
    name: 'two free jams of four, beside dearer ones',
    lines: [
      { ...can(8), price: 22.5 },
      { ...can(2), price: 30 },
    ],
    result: offCan('percent', 100, 1),
    due: 217.5,
  },
  { name: 'the only item for free', lines: [can()], result: offCan('percent', 100, 1), due: 0.01 },
  { name: 'too few units', lines: [can(2)], result: offCan('value', 1, 3), due: 9 },
  { name: 'a price on two of three', lines: [can(3)], result: priceCan(3, 2), due: 10.5 },
  { name: 'a higher price', lines: [can()], result: priceCan(5, 0), due: 5 },
  { name: 'a price on a can with ice', lines: [canWithIce()], result: priceCan(3, 0), due: 5 },
  { name: 'a discount on top', lines: [rice()], result: offSale('value', 6), discount: 4, due: 0.01 },
])('$name leaves $due to pay', async ({ lines, result, discount, due }) => {
  const broken = promotion('broken', [], [], { conditions: '[{' })
  const counter = await openTestSale({ records: { promotion: [broken, promotion('p', [ANY], [result])] } })
  await counter.fill({ productList: lines })
  await counter.dispatch(goToPayment())
  if (discount) await counter.dispatch(applyDocumentDiscount(discount, true))
  const { totalFinal, productList } = counter.sale()
  expect(totalFinal).toBe(due)
  expect(sumBy(productList, line => toCents(netLineTotals(line).total))).toBe(toCents(due))
})

test.each([
  { name: 'six lines', quantities: [1, 1, 1, 1, 1, 1], due: 18 },
  { name: 'ten lines', quantities: Array(10).fill(1), due: 31.5 },
  { name: 'one line', quantities: [7], due: 22.5 },
  { name: 'a limit of one', quantities: [7], limitpersale: 1, due: 27 },
])('three for two is right to the cent on $name', async ({ quantities, limitpersale, due }) => {
  const free = promotion('p', [units('each', 3)], [offCan('percent', 100, 1)], { limitpersale })
  const { fill, dispatch, sale } = await openTestSale({ records: { promotion: [free] } })
  await fill({ productList: quantities.map(quantity => can(quantity)) })
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(due)
})

test('the coupon names 1014,4 metres as its reader writes them, and not as ten times as many', async () => {
  const records = { promotion: [promotion('p', [ANY], [offCan('value', 1, 0)])] }
  const { dispatch, fill, sale } = await openTestSale({ records })
  await fill({ productList: [can(1014.4)] })
  await dispatch(goToPayment())
  expect(sale().promotionSumary[is.PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]).toEqual([
    'Desconto de R$ 1,00 em 1014,4 unidades do produto "LATA".',
  ])
})

const withMethod = (idpaymentmethod: string, binlist = '') => ({
  rule: 'paymentmethod',
  way: 'selected_paymentmethods',
  inputs: { idpaymentmethod, binlist },
})

/** Rice at the payment, where the method "card" takes 10 % off. */
async function openWithCardPromotion(binlist?: string) {
  window.history.pushState(null, '', '/Sale')
  const counter = await openTestSale({
    records: {
      promotion: [promotion('p', [withMethod('other,card', binlist)], [offSale('percent', 10)])],
      paymentmethod: [{ idpaymentmethod: 'card', active: 1, name: 'Cartão', type: 'other' }],
    },
  })
  await counter.fill({ productList: [rice()], selectedPaymentMethodIndex: 0 })
  // Once more, as after a customer was chosen there: the highlighted method gives nothing yet.
  for (const _ of [1, 2]) await counter.dispatch(goToPayment())
  expect(counter.sale().totalFinal).toBe(10)
  return counter
}

const KEY_ESCAPE = handleSaleKeyPress({ keyAction: 'CANCEL' })
const KEYPAD_ESCAPE: AppThunk = dispatch => {
  dispatch(showStatusPrompt())
  dispatch(valueGetterCancel())
}

test.each([
  { name: 'Escape at the amount', saleStatus: is.STATUS_WAITING_PAYMENT_VALUE, leave: KEY_ESCAPE },
  { name: 'Escape at the payer', saleStatus: is.STATUS_WAITING_COVENANT_CPFCNPJ, leave: KEY_ESCAPE },
  { name: "the payer's keypad", saleStatus: is.STATUS_WAITING_CASHBACK_CPFCNPJ, leave: KEYPAD_ESCAPE },
  { name: "the password's keypad", saleStatus: is.STATUS_WAITING_COVENANT_PIN, leave: KEYPAD_ESCAPE },
  { name: 'a power cut in the charge', saleStatus: is.STATUS_WAITING_PAYMENT_PROCESSING, leave: restoreSavedSale() },
] as const)("a method's promotion does not stay for the next method: $name", async ({ saleStatus, leave }) => {
  const { dispatch, fill, sale } = await openWithCardPromotion(' 411111, 522222')
  await dispatch(choosePaymentMethod(0))
  expect(sale()).toMatchObject({ totalFinal: 9, promotionBinList: ['411111', '522222'] })
  await fill({ saleStatus })
  await dispatch(leave as AppThunk)
  await expect.poll(sale).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, totalFinal: 10 })
})

test.each([
  { name: 'in the list', card_bin: '52222299', totalFinal: 9 },
  { name: 'outside the list', card_bin: '533333', totalFinal: 10 },
  { name: 'without a BIN', card_bin: null, totalFinal: 10 },
])('a promotion for certain cards, paid with a card $name', async ({ card_bin, totalFinal }) => {
  const { dispatch, getState, sale } = await openWithCardPromotion('411111,522222')
  await dispatch(choosePaymentMethod(0))
  const isRefused = totalFinal === 10
  const paymentValue = isRefused ? 9 : 5
  await dispatch(addPayment({ paymentValue, card_bin }))
  expect(sale()).toMatchObject({ totalFinal, totalRemaining: totalFinal - paymentValue, promotionBinList: [] })
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)
  if (!isRefused) return
  expect(getState().HelperDialog.dialogs[0]?.title).toBe('Promoção não aplicada')
})

test('what the methods brought leaves with the last payment', async () => {
  const { dispatch, getState, sale } = await openWithCardPromotion()
  await db.promotion.add(promotion('q', [withMethod('cash')], [offCan('value', 2, 1), offSale('percent', 5)]))
  await db.paymentmethod.add({ idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash' })
  await dispatch(loadPaymentMethodList())
  for (const index of [0, 1]) {
    await dispatch(choosePaymentMethod(index))
    await dispatch(addPayment({ paymentValue: 2 }))
  }
  for (const totalFinal of [8.5, 10]) {
    expect(sale().totalFinal).toBe(8.5)
    dispatch(cancelPayment(0))
    await expect.poll(() => isSaleCommandRunning(getState)).toBe(false)
    expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, totalFinal })
  }
  expect(sale()).toMatchObject({
    promotionApplyedIds: [],
    promotionSumary: { [is.PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: [] },
  })
})

test("a method's promotion does not take the sale below what has been paid", async () => {
  const { dispatch, fill, sale } = await openWithCardPromotion()
  await fill({ paymentList: [makePayment({ value: 9.5 })] })
  await dispatch(choosePaymentMethod(0))
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_VALUE, paymentValue: 0.5 })
})

const ONE_OFF = promotion('p', [ANY], [offCan('value', 1, 0), offSale('value', 0.5)])
const THREE_FOR_TWO = promotion('p', [units('each', 3)], [offCan('percent', 100, 1)])
const FROM_20 = promotion('p', [total('>=', '20')], [offSale('percent', 10)])
test.each([
  { name: 'one can', quoted: 1, promotions: [ONE_OFF], due: 3 },
  { name: 'three cans for two', quoted: 3, promotions: [THREE_FOR_TWO], due: 9 },
  { name: 'three cans for two, and three more', quoted: 3, added: 3, promotions: [THREE_FOR_TWO], due: 22.5 },
  { name: 'three cans for two, and one more', quoted: 3, added: 1, promotions: [THREE_FOR_TWO], due: 13.5 },
  { name: '10 % from R$ 20, and more', quoted: 6, added: 4, promotions: [FROM_20], due: 42.3 },
  { name: 'a promotion that has ended, and more', quoted: 3, added: 3, promotions: [], due: 22.5 },
  {
    name: 'three cans for two, of which only the free one is taken',
    quoted: 3,
    added: -2,
    promotions: [THREE_FOR_TWO],
    due: 4.5,
  },
])('a budget of $name costs $due when it is billed', async ({ quoted, added = 0, promotions, due }) => {
  window.history.pushState(null, '', '/Sale')
  const { dispatch, fill, sale } = await openTestSale({
    settings: { budget: { active: true, enablePayment: true }, printer: { active: false } },
    records: {
      product: [{ idproduct: 'can', name: 'LATA', active: 1 }],
      promotion: promotions.length > 0 ? promotions : [THREE_FOR_TWO],
    },
  })
  await fill({ operation: is.OPERATION_BUDGET, productList: Array.from({ length: quoted }, () => can()) })
  await dispatch(goToPayment())
  await fill({ paymentList: [makePayment({ value: sale().totalFinal })] })
  await dispatch(finalizeSale())
  await dispatch(resetSaleState())
  if (promotions.length === 0) await db.promotion.clear()
  const [budget] = await db.document.toArray()
  if (budget) await dispatch(billBudget(budget))
  const { productList } = sale()
  const bought = productList.map(line => ({ ...line, cancelled: added < 0 && line.total_promotion < 1 }))
  await fill({ productList: added > 0 ? [...bought, can(added)] : bought })
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(due)
  await dispatch(backToProductsFromPayment())
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(due)
})

test('a sale that becomes a quotation at its payment costs what the screen says there', async () => {
  window.history.pushState(null, '', '/Sale')
  const { dispatch, fill, sale } = await openTestSale({
    settings: { budget: { active: true, enablePayment: false }, printer: { active: false } },
    records: {
      product: [{ idproduct: 'rice', name: 'ARROZ', active: 1 }],
      promotion: [promotion('p', [ANY], [offSale('percent', 10)])],
    },
  })
  await fill({ productList: [rice()] })
  await dispatch(goToPayment())
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await dispatch(applyDocumentDiscount(2, true))
  await dispatch(handleSaleKeyPress({ keyAction: 'SWITCH_TO_BUDGET' }))
  await expect.poll(sale).toMatchObject({ saleStatus: is.STATUS_CONFIRMING_FINISH_DOCUMENT, totalFinal: 7 })
  await dispatch(finalizeSale())
  expect(await db.document.toArray()).toMatchObject([{ operation: 'budget', total_document: 7 }])
})

const VIP_CAN = { vip_promotions: '[{"id":"v","mode":"price","value":4.3}]' }
test.each([
  { name: 'list', customer: { availablePriceListIds: ['club'] }, totalFinal: 16 },
  { name: 'VIP price', customer: { vipCustomer: true }, totalFinal: 17.2 },
  { name: 'list, but has paid a part', customer: { availablePriceListIds: ['club'] }, paid: 5, totalFinal: 17.1 },
])('who is identified at the payment, and has a $name, pays $totalFinal', async ({ customer, paid, totalFinal }) => {
  const { dispatch, fill, sale } = await openTestSale({
    records: {
      promotion: [promotion('p', [total('>=', '18')], [offSale('percent', 5)])],
      pricelistproduct: [{ idpricelistproduct: '1', idpricelist: 'club', idproduct: 'can', price: 4 }],
    },
  })
  await fill({ productList: [{ ...can(4), ...VIP_CAN }] })
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(17.1)
  await fill({ ...customer, paymentList: paid ? [makePayment({ value: paid })] : [] })
  await dispatch(applyPriceListsToSale())
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(totalFinal)
})

const stateOf = (cans: number): PromotionState =>
  ({
    SceneSale: {
      ...INITIAL_SALE_STATE,
      productList: [{ ...can(cans), tags: ['drinks', 'cold'] }, rice()],
      totalFinal: cans * 4.5 + 10,
    },
    HelperSettings: { store: { portalReference: 12 }, general: {} },
  }) as unknown as PromotionState
const YES = units('>', 1)
const NO = units('<', 1)
const date = (operator: string, value: string) => ({ rule: 'datetime', way: 'date', inputs: { operator, value } })

test.each([
  { name: '"and" binds tighter', conditions: [YES, 'or', NO, 'and', NO], result: true, each: -1 },
  { name: 'a nested list is one operand', conditions: [[YES, 'or', NO], 'and', NO], result: false, each: -1 },
  { name: 'counts ignore what holds', conditions: [units('each', 2), 'and', NO, 'or', YES], result: true, each: 3 },
  { name: 'the least of a group', conditions: [units('each', 2), 'and', units('each', 3)], result: true, each: 2 },
  { name: 'a bad word deep inside', conditions: [YES, 'or', [YES, 'xor', YES]], result: false, each: -1 },
  { name: 'a bad operator', conditions: [YES, 'or', units('constructor', 1)], result: false, each: -1 },
  { name: 'an empty list', conditions: [], result: false, each: -1 },
  {
    name: 'any of it, and none of that',
    conditions: [units('>', 0), 'and', units('==', 0, 'beans')],
    result: true,
    each: -1,
  },
  { name: 'each of nothing', conditions: [units('each', 0)], result: false, each: -1 },
  { name: 'no codes', conditions: [{ ...YES, inputs: { ...YES.inputs, codes: [] } }], result: false, each: -1 },
  { name: 'dates', conditions: [date('>=', '31/01/2020'), 'and', date('<', '2999-01-01')], result: true, each: -1 },
])('conditions: $name', ({ conditions, result, each }) => {
  expect(processPromotionConditions(stateOf(7), conditions)).toMatchObject({ result, each })
})

test.each([
  ['datetime', 'time', { operator: '>=', value: '18:30' }, true],
  ['datetime', 'time', { operator: '>', value: '18:30:00' }, false],
  ['datetime', 'date', { operator: '==', value: '02/03/2026' }, true],
  ['datetime', 'date', { operator: '>=', value: '2026-03-03' }, false],
  ['datetime', 'day_of_week', { value: 'monday' }, true],
  ['datetime', 'day_of_month', { operator: '<', value: '2' }, false],
  ['store', 'selected_stores', { idstore: '1,12' }, true],
  ['store', 'selected_stores', { idstore: ['1', '2'] }, false],
  ['product_quantity', 'product_tags', { operator: '==', value: '7', producttag: ['cold'] }, true],
  ['product_quantity', 'product_tags', { operator: '>=', value: '1', producttag: ['hot'] }, false],
  ['customer', 'fidelity_participant', {}, false],
])('on Monday 2 March at 18:30 in store 12, %s %s %j is %s', (rule, way, inputs, result) => {
  expect(verifyCondition(stateOf(7), { rule, way, inputs }, new Date(2026, 2, 2, 18, 30)).result).toBe(result)
})

test('a search with too many ways gives up, and says so', () => {
  const ids = [...'abcdefghijklmnop']
  const state = stateOf(1)
  state.SceneSale.productList = ids.map(idproduct => makeLine({ idproduct }))
  const conditions = [...ids.flatMap(id => [units('!=', 3, id), 'and']), total('>', '9999')]
  const incomplete: string[] = []
  const near = findNearPromotions(state, [promotion('p', conditions, [])], 50, 10, ({ name }) => incomplete.push(name))
  expect([near, incomplete]).toEqual([[], ['p']])
})

test.each([
  { conditions: [units('>=', 6)], text: 'Faltam 2 unidades de LATA' },
  { conditions: [units('each', 5)], text: 'Falta 1 unidade de LATA' },
  { conditions: [units('each', 3)], text: 'Faltam 2 unidades de LATA' },
  { conditions: [units('each', 3)], limitpersale: 1 },
  { conditions: [units('>=', 1, 'beans')] },
  { conditions: [units('>=', 10)] },
  { conditions: [units('>=', 5), 'or', total('>', '33')], text: 'Falta R$ 5,01 em compras' },
  {
    conditions: [units('>=', 5), 'and', units('>=', 2, 'rice'), 'and', total('>=', '45,00')],
    text: 'Faltam 1 unidade de LATA e 1 unidade de Produto rice e R$ 2,50 em compras',
  },
])('with four cans: $text', ({ conditions, limitpersale, text }) => {
  const near = findNearPromotions(
    stateOf(4),
    [promotion('p', conditions, [offSale('value', 1)], { limitpersale })],
    5,
    10,
  )
  expect(near.map(({ items, missingValue }) => describeMissingItems(items, missingValue))).toEqual(text ? [text] : [])
})

const FREE_CAN = promotion('p', [units('each', 3)], [offCan('percent', 100, 1)])
test.each([
  { name: 'is announced', isAnnounced: true },
  { name: 'is not announced to a VIP who gets none', line: VIP_CAN, sale: { vipCustomer: true } },
  { name: 'is announced to a VIP without a VIP price', sale: { vipCustomer: true }, isAnnounced: true },
  { name: "is not announced on top of a club's price", line: { verantis_benefit_applied: true } },
  {
    name: 'is not announced where the third can has the wholesale price instead',
    line: { wholesale_price: 4, wholesale_quantity: 3 },
    general: { wholeSalePromotionBehavior: 'only_wholesale' },
  },
])('a free third can $name', ({ line, sale, general, isAnnounced = false }) => {
  const { SceneSale, HelperSettings } = stateOf(0)
  const state = {
    SceneSale: { ...SceneSale, ...sale, productList: [{ ...can(2), ...line }], totalFinal: 9 },
    HelperSettings: { ...HelperSettings, general },
  } as PromotionState
  state.HelperSettings.general ??= {} as PromotionState['HelperSettings']['general']
  expect(findNearPromotions(state, [FREE_CAN], 5)).toHaveLength(isAnnounced ? 1 : 0)
})

test('whatever benefits meet, no line is below zero, the lines add up, and paying again costs the same', async () => {
  const cents = (max: number) => fc.integer({ min: 1, max }).map(amount => amount / 100)
  const line = fc
    .record({
      idproduct: fc.constantFrom('can', 'rice'),
      price: cents(3000).map(price => price + 1),
      quantity: fc.constantFrom(1, 1, 2, 7, 0.505, 250),
      wholesale_price: fc.constantFrom(null, 0.9),
      wholesale_quantity: fc.constant(3),
      vip_promotions: fc.constantFrom(null, '[{"id":"v","mode":"percent","value":33}]'),
    })
    .map(makeLine)
  const way = fc.constantFrom('percent', 'value')
  const count = fc.integer({ min: 0, max: 3 })
  const result = fc.oneof(
    fc.tuple(way, cents(10_000), count).map(inputs => offCan(...inputs)),
    fc.tuple(way, cents(10_000)).map(inputs => offSale(...inputs)),
    fc.tuple(cents(2000), count).map(inputs => priceCan(...inputs)),
  )
  const { dispatch, fill, sale } = await openTestSale()
  const sales = fc.tuple(fc.array(line, { minLength: 1 }), fc.array(result), fc.boolean(), cents(5000))
  const holds = fc.asyncProperty(sales, async ([productList, results, vipCustomer, discount]) => {
    await dispatch(resetSaleState())
    await db.promotion.clear()
    await db.promotion.bulkAdd(results.map((one, at) => promotion(`p${at}`, [at % 2 ? ANY : units('each', 2)], [one])))
    await fill({ productList, vipCustomer, selectedCustomer: { idcustomer: 'known' } })
    await dispatch(applyWholesalePrices())
    await dispatch(goToPayment())
    const first = sale().totalFinal
    await dispatch(applyDocumentDiscount(discount, true))
    const lineCents = sale().productList.map(each => toCents(netLineTotals(each).total))
    expect(Math.min(...lineCents)).toBeGreaterThanOrEqual(0)
    expect(sale().totalFinal).toBeGreaterThan(0)
    expect(sumBy(lineCents, amount => amount)).toBe(toCents(sale().totalFinal))
    await dispatch(backToProductsFromPayment())
    await dispatch(goToPayment())
    expect(sale().totalFinal).toBe(first)
  })
  await fc.assert(holds, { numRuns: 40, endOnFailure: true })
}, 120_000)
