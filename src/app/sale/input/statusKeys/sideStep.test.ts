// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { getAvailableActionGroups } from '@/sale/input/actionGroups'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import type { SettingsPatch } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'

// Runs once while the module loads, so the tests start out at the path /Sale in jsdom's history;
// pushState changes the path without loading a page.
window.history.pushState(null, '', '/Sale')

/**
 * The number 1 is also the beginning of 12: with only 12 listed, typing 1 and Enter must find
 * nothing, where a match by beginning would take 12. The order counts as well, since three steps
 * down from index 0 have to end at index 2.
 */
const MESAS = ['1', '12', '2'].map(identificator => ({ idpresale: `mesa-${identificator}`, identificator }))
/**
 * The selected comanda is also the one entry of the list for payment, and the line makes it a bill
 * with something to lose. It is built once and shared by several tests, so a test that changed it
 * in place would change it for the others.
 */
const OPEN_MESA = { selectedPreSale: MESAS[0], preSaleListForPayment: MESAS.slice(0, 1), productList: [makeLine()] }
/**
 * Two entries make 1 the last index, and the walk through them has to end on it.
 */
const PURCHASES = [
  { iddocument: 'a', realizeddate: null, totaldocument: 0, items: [] },
  { iddocument: 'b', realizeddate: null, totaldocument: 0, items: [] },
]

const CASES: {
  name: string
  status: is.SaleStatus
  /**
   * Spread after the status in the same fill. This is how a case plants lastSaleStatus, the status
   * that Esc should lead back to, without going through it first.
   */
  sale?: Partial<SceneSaleState>
  settings?: SettingsPatch
  /**
   * A string is a run of typed characters, a list holds keys by name. Of the ten digits 1234567890
   * nine stay; after 39 letters the b is the fortieth and nothing follows it; in '529 98' the
   * space is neither letter nor digit, so the line holds 52998.
   */
  keys: string | string[]
  /**
   * Only the fields named here are compared. An empty string and null differ: '' is a name that
   * was answered with nothing, null one that was not answered.
   */
  expected: Partial<SceneSaleState>
}[] = [
  {
    name: 'the list of presales ends at its last one',
    status: is.STATUS_MANAGING_PRESALE,
    sale: { preSaleListFiltered: MESAS, selectedPreSale: MESAS[0] },
    keys: ['ArrowDown', 'ArrowDown', 'ArrowDown'],
    expected: { selectedPreSale: MESAS[2] },
  },
  {
    name: 'and begins at its first',
    status: is.STATUS_MANAGING_PRESALE,
    sale: { preSaleListFiltered: MESAS, selectedPreSale: MESAS[1] },
    keys: ['ArrowUp', 'ArrowUp'],
    expected: { selectedPreSale: MESAS[0] },
  },
  {
    name: 'a presale is deleted after a second yes only',
    status: is.STATUS_MANAGING_PRESALE,
    sale: { preSaleType: 'default', selectedPreSale: MESAS[0] },
    keys: ['F4', 'Escape'],
    expected: {
      saleStatus: is.STATUS_MANAGING_PRESALE,
      preSaleDeletionPermissionUser: null,
      selectedPreSale: MESAS[0],
    },
  },
  {
    name: 'a comanda is found by its whole number',
    status: is.STATUS_LISTING_PRESALES,
    sale: { filteredPreSaleList: MESAS.slice(1, 2), preSaleTerm: 'comanda' },
    keys: ['1', 'Enter'],
    expected: { interactiveError: 'comanda não encontrada', interactiveHumanIn: '' },
  },
  {
    name: 'a shop that sells on comandas only never leaves their question with Esc',
    status: is.STATUS_WAITING_PRESALE_IDENTIFICATOR,
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true } },
    keys: ['4', 'Escape', 'Escape'],
    expected: { saleStatus: is.STATUS_WAITING_PRESALE_IDENTIFICATOR, interactiveHumanIn: '' },
  },
  {
    name: 'unless they asked it beside an open comanda',
    status: is.STATUS_WAITING_PRESALE_IDENTIFICATOR,
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true } },
    sale: { ...OPEN_MESA, lastSaleStatus: is.STATUS_WAITING_PRODUCT },
    keys: ['4', 'Escape', 'Escape'],
    expected: { saleStatus: is.STATUS_WAITING_PRODUCT, selectedPreSale: MESAS[0] },
  },
  {
    name: 'or beside lines that are on no comanda yet',
    status: is.STATUS_WAITING_PRESALE_IDENTIFICATOR,
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true } },
    sale: { productList: [makeLine()], lastSaleStatus: is.STATUS_WAITING_PRODUCT },
    keys: ['Escape'],
    expected: { saleStatus: is.STATUS_WAITING_PRODUCT },
  },
  {
    name: 'beside an open comanda the key of the list is a letter: the list would take its place',
    status: is.STATUS_WAITING_PRESALE_IDENTIFICATOR,
    sale: OPEN_MESA,
    keys: 'p4',
    expected: { saleStatus: is.STATUS_WAITING_PRESALE_IDENTIFICATOR, interactiveHumanIn: 'p4' },
  },
  {
    name: 'no price list takes nothing from a bill that was opened with its lines',
    status: is.STATUS_SELECTING_PRICE_LIST,
    sale: OPEN_MESA,
    keys: ['Escape'],
    expected: { saleStatus: is.STATUS_WAITING_PRODUCT, productList: OPEN_MESA.productList },
  },
  {
    name: 'no budget joins what is already sold, while its coupon is sent',
    status: is.STATUS_WAITING_CUSTOMER_EMAIL,
    settings: { budget: { active: true } },
    sale: { idDocument: 'sold', productList: [makeLine()] },
    keys: ['F2'],
    expected: { saleStatus: is.STATUS_WAITING_CUSTOMER_EMAIL },
  },
  {
    name: 'the number of a service order has nine digits',
    status: is.STATUS_WAITING_SERVICE_ORDER_CODE,
    keys: '1234567890',
    expected: { interactiveHumanIn: '123456789' },
  },
  {
    name: 'earlier purchases are walked through from end to end',
    status: is.STATUS_VIEWING_CUSTOMER_PURCHASES,
    sale: { customerLastPurchases: PURCHASES },
    keys: ['ArrowUp', 'ArrowDown', 'ArrowDown'],
    expected: { customerLastPurchasesSelectedIndex: 1 },
  },
  {
    name: 'a name ends at forty characters',
    status: is.STATUS_WAITING_CUSTOMER_NAME,
    sale: { interactiveHumanIn: 'a'.repeat(39) },
    keys: 'b c',
    expected: { interactiveHumanIn: `${'a'.repeat(39)}b` },
  },
  {
    name: 'no name is an answer on the prompt line',
    status: is.STATUS_WAITING_CUSTOMER_NAME,
    keys: ['Enter'],
    expected: { saleStatus: is.STATUS_WAITING_PRODUCT, customerName: '' },
  },
  {
    name: 'but not in the dialog, whose field the keys do not know',
    status: is.STATUS_WAITING_CUSTOMER_NAME,
    settings: { general: { saleModel: is.SALEMODEL_CATEGORIZED } },
    keys: ['Enter'],
    expected: { saleStatus: is.STATUS_WAITING_CUSTOMER_NAME, customerName: null },
  },
  {
    name: 'a club asks for a CPF',
    status: is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
    keys: '529 98',
    expected: { interactiveHumanIn: '52998', interactiveHumanOut: '529.98' },
  },
  {
    name: 'or for whatever stands on its voucher',
    status: is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
    settings: { verantis: { active: true }, fiscal: { active: true } },
    keys: 'vale 10',
    expected: { interactiveHumanIn: 'VALE 10', interactiveHumanOut: 'VALE 10' },
  },
]

// The loop runs while the tests are collected, so each case becomes a test of its own under its
// name.
for (const { name, status, sale: fields, settings, keys, expected } of CASES) {
  test(name, async () => {
    // A new keyboard for each case, because settings are handed over when it opens and differ from
    // case to case.
    const { type, fill, sale } = await openKeyboard({ settings })
    await fill({ saleStatus: status, ...fields })
    await type(keys)
    // Read once, without polling: what the keys do must have reached the sale by the time typing
    // resolves.
    expect(sale()).toMatchObject(expected)
  })
}

// Follows one keyboard through several detours, since the point is which Esc leads on to the next
// comanda: the one pressed when nothing is left to take back.
test('a counter that sells on comandas only sells the next one after a look at the list, and after a sangria', async () => {
  const { type, fill, sale, getState } = await openKeyboard({
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true } },
  })
  // The p opens the list of comandas; leaving it goes to the products, although this shop sells on
  // comandas only.
  await type(['p', 'Escape'])
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  // With no line sold yet, Esc must still be on offer here, or the operator could not get from the
  // products to the next comanda.
  expect(getAvailableActionGroups(getState()).flat()).toContain('CANCEL')
  // Whoever only takes a quantity back scans a product next: as a comanda's number its code would open one.
  await type([...'3*', 'Escape'])
  // This Esc is used up by the quantity: 3 goes back to 1 and the status stays.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, productQuantity: 1 })
  await type(['Escape'])
  // Polled, because the question may come up only after the key press has resolved.
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRESALE_IDENTIFICATOR)

  // The name is there to be lost: null afterwards shows that leaving the sangria began a new sale
  // and did not merely change the status.
  await fill({ saleStatus: is.STATUS_MOVING_CASHIER, customerName: 'Maria' })
  await type(['Escape'])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRESALE_IDENTIFICATOR, customerName: null })
})

test('Esc leads out of every question beside the sale, back to its products or its payment', async () => {
  const { press, fill, sale } = await openKeyboard()
  // One keyboard serves the whole walk, so these statuses are entered one after the other on the
  // same sale.
  const fromProducts = [
    is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
    is.STATUS_WAITING_FIDELITY_CPFCNPJ,
    is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT,
    is.STATUS_WAITING_CUSTOMER_NAME,
    is.STATUS_WAITING_USER_SELLER,
    is.STATUS_CREATING_CUSTOMER,
    is.STATUS_REVIEWING_CUSTOMER,
    is.STATUS_MANAGING_PRESALE,
    is.STATUS_LISTING_PRESALES,
    is.STATUS_WAITING_PRESALE_IDENTIFICATOR,
    is.STATUS_WAITING_PRESALE_PLACE,
    is.STATUS_WAITING_SERVICE_ORDER_CODE,
    is.STATUS_CUSTOMER_PAYING_BILL,
    is.STATUS_MANAGING_CUSTOMER_ORDER,
    is.STATUS_VIEWING_CUSTOMER_PURCHASES,
    is.STATUS_MOVING_CASHIER,
    is.STATUS_SELECTING_PRICE_LIST,
    is.STATUS_CONFIRMING_EXIT,
  ] as const
  // The customer's CPF or CNPJ stands in both lists: the same question has to lead back to
  // wherever it was asked from.
  const fromPayment = [
    is.STATUS_WAITING_COVENANT_CPFCNPJ,
    is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
    is.STATUS_WAITING_CASHBACK_CPFCNPJ,
    is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
  ] as const
  for (const [back, questions] of [
    [is.STATUS_WAITING_PRODUCT, fromProducts],
    [is.STATUS_WAITING_PAYMENT_METHOD, fromPayment],
  ] as const) {
    for (const saleStatus of questions) {
      // Two fills, not one: the sale must stand in the status to return to before the question
      // replaces it, otherwise the question would have been asked from the one before.
      await fill({ saleStatus: back })
      await fill({ saleStatus })
      await press('Escape')
      // The question is put on both sides of the comparison only so that a failure names it.
      await expect.poll(() => [saleStatus, sale().saleStatus]).toEqual([saleStatus, back])
    }
  }
})

test.each([
  { question: is.STATUS_WAITING_PRESALE_IDENTIFICATOR, from: is.STATUS_WAITING_PRODUCT },
  { question: is.STATUS_WAITING_CUSTOMER_CPFCNPJ, from: is.STATUS_WAITING_PRODUCT },
  { question: is.STATUS_WAITING_CUSTOMER_CPFCNPJ, from: is.STATUS_WAITING_PAYMENT_METHOD },
] as const)(
  '$question is asked again after a look at a price or a coupon, and still leads back to $from',
  async step => {
    const { press, fill, sale } = await openKeyboard({ settings: { printer: { active: true } } })
    const { productList } = OPEN_MESA
    // Enters the starting status first, so that the question filled in below is asked from there.
    await fill({ productList, saleStatus: step.from })
    // Both keys are tried in turn on the same sale; the second round begins where the first one
    // ended, in the starting status.
    for (const aside of ['F10', 'F2']) {
      // The next status is payment in every row, so it can be told apart from the way back when
      // the question came from the products.
      await fill({ saleStatus: step.question, nextSaleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
      await press(aside)
      // Waits until the detour has really begun. An Esc sent too early would answer the question
      // itself.
      await expect.poll(() => sale().saleStatus).not.toBe(step.question)
      await press('Escape')
      // The detour must give back the question together with what follows its answer; with the
      // status alone, the answer would no longer know where to go.
      const asked = { saleStatus: step.question, nextSaleStatus: is.STATUS_WAITING_PAYMENT_METHOD }
      await expect.poll(sale).toMatchObject(asked)
      await press('Escape')
      // The second Esc goes to the start, neither to the detour again nor on to the next status,
      // and the lines are still there.
      await expect.poll(sale).toMatchObject({ productList, saleStatus: step.from })
    }
  },
)
