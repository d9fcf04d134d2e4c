// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { dialogShow } from '@/core/slices/dialogQueue'
import {
  valueGetterCancel,
  valueGetterComma,
  valueGetterConfirm,
  valueGetterType,
} from '@/core/valueGetter/valueGetter'
import { editLineQuantity } from '@/sale/engine/line/changeQuantity'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { openCounter, putProducts } from '@/sale/item/counterFixture'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { handleSaleKeyPress } from './handleSaleKeyPress'
import { showStatusConfirmation, showStatusPrompt } from './statusPrompts'

const PRODUCTS = is.STATUS_WAITING_PRODUCT
const PAYMENT = is.STATUS_WAITING_PAYMENT_METHOD

// Asks twice on one counter: first from the products, where giving up must not end at payment,
// then from payment, where an empty answer is confirmed.
test('a surcharge given up beside the products leads to no payment; Enter alone takes a discount away', async () => {
  const { dispatch, fill, sale } = await openCounter()
  await fill({ productList: [makeLine({ total_discount: 2, unit_discount: 2 })] })
  // A fill of its own, so that the surcharge is asked from the products and cancelling has them to
  // return to.
  await fill({ saleStatus: is.STATUS_WAITING_SALE_SURCHARGE })
  await dispatch(showStatusPrompt())
  dispatch(valueGetterCancel())
  expect(sale().saleStatus).toBe(PRODUCTS)

  // Payment has to be the status before the question, hence two updates in a row.
  dispatch(updateSaleReducer({ saleStatus: PAYMENT }))
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_SALE_DISCOUNT }))
  await dispatch(showStatusPrompt())
  // Nothing was typed, so Enter confirms an empty entry, and that counts as no discount.
  dispatch(valueGetterConfirm())
  // 10 is the total without the 2 that the line had off.
  await expect.poll(() => sale().totalFinal).toBe(10)
})

for (const question of [is.STATUS_WAITING_PRESALE_IDENTIFICATOR, is.STATUS_WAITING_PRESALE_PLACE] as const) {
  test(`Esc on the keypad keeps the open bill and its money: ${question}`, async () => {
    const { dispatch, fill, sale } = await openCounter()
    // A line and a payment of 5, because giving up the question could lose either of them.
    const bill = { productList: [makeLine()], paymentList: [makePayment({ value: 5 })] }
    await fill({ ...bill, saleStatus: question })
    await dispatch(showStatusPrompt())
    dispatch(valueGetterCancel())
    await expect.poll(() => sale().saleStatus).toBe(PRODUCTS)
    expect(sale()).toMatchObject(bill)
  })
}

// Each question reports to a path of its own: the identification inserts, the place updates.
for (const [question, path] of [
  [is.STATUS_WAITING_PRESALE_IDENTIFICATOR, '/presale/insert'],
  [is.STATUS_WAITING_PRESALE_PLACE, '/presale/update'],
] as const) {
  test(`what the Portal did not hear can be confirmed again: ${question}`, async () => {
    const { dispatch, fill, portal, getState } = await openCounter()
    await fill({ selectedPreSale: { idpresale: 'comanda-7', identificator: '7' }, saleStatus: question })
    // Refuses a single request, so the counter has to cope with one failure and the same answer
    // could go through the next time.
    await portal.script({ path, times: 1, status: 400 })
    await dispatch(showStatusPrompt())
    for (const digit of '12') dispatch(valueGetterType(digit))
    dispatch(valueGetterConfirm())
    // The one dialog is the sign that the refusal has arrived; only then does the state of the
    // keypad mean anything.
    await expect.poll(() => getState().HelperDialog.dialogs).toHaveLength(1)
    // Still open with 12 on it, so the operator can confirm again without typing.
    expect(getState().HelperValueGetter).toMatchObject({ visible: true, value: '12' })
  })
}

// The digits fill up from the right: 0400 with three decimals is 0.4, 150 with two is 1.5, and 12
// in whole units stays 12. Litres appear twice: a line of 1 takes 12 as whole, a line of 0.5 takes
// 0300 as 0.3.
test.each([
  { unit: 'KG', weight_balance: 1, keys: '0400', quantity: 0.4 },
  { unit: 'KG', weight_balance: 1, keys: '0,4', quantity: 0.4, useCommaForCents: true },
  { unit: 'MT', keys: '150', quantity: 1.5, useCommaForCents: true },
  { unit: 'UN', keys: '12', quantity: 12, useCommaForCents: true },
  { unit: 'LT', keys: '12', quantity: 12 },
  { unit: 'LT', sold: 0.5, keys: '0300', quantity: 0.3 },
])(
  'on the keypad, $keys changes a line to $quantity $unit',
  async ({ unit, weight_balance, sold = 1, keys, quantity, ...general }) => {
    // What the row does not name above ends up here as a general setting, so a new column must be
    // named there or it becomes one.
    const { dispatch, fill, sale } = await openCounter({ settings: { general } })
    await putProducts([{ idproduct: 'item', name: 'ITEM', unit, weight_balance }])
    await fill({ productList: [makeLine({ idproduct: 'item', unit, quantity: sold })] })
    await dispatch(editLineQuantity(0))
    await dispatch(showStatusPrompt())
    // The comma has its own action; the other characters are typed one by one.
    for (const key of keys) dispatch(key === ',' ? valueGetterComma() : valueGetterType(key))
    dispatch(valueGetterConfirm())
    await expect.poll(() => sale().productList).toMatchObject([{ quantity }])
  },
)

test('the keypad shows the unit of an amount by itself: switching it leaves nothing for the next prompt', async () => {
  const { dispatch, fill, sale } = await openCounter()
  await fill({ productList: [makeLine({ total_discount: 2, unit_discount: 2 })], saleStatus: PAYMENT })
  await fill({ saleStatus: is.STATUS_WAITING_SALE_DISCOUNT })
  await dispatch(showStatusPrompt())
  // With the keypad visible, toggleUnitRule changes the unit and returns before it writes to the
  // line.
  await dispatch(handleSaleKeyPress({ keyAction: 'TOGGLE_VALUE_PERCENT' }))
  // Text left on the line would still stand there when the next question is asked.
  expect(sale()).toMatchObject({ typeOfValueEntered: 'percent', interactiveHumanIn: '', interactiveHumanOut: '' })
})

test('an answer closes its own keypad, and not that of the question it leads to', async () => {
  const { dispatch, fill, sale, store } = await openCounter({ settings: { crescevendas: { active: true } } })
  await fill({ productList: [makeLine()] })
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ, nextSaleStatus: PAYMENT })
  await dispatch(showStatusPrompt())
  // Plays the part of the screen: the next keypad opens as soon as the status changes, possibly
  // before the first answer has finished closing its own.
  store.subscribe(() => {
    const isAsked = sale().saleStatus === is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION
    // Opening the keypad changes the store and calls this again; the title check ends that circle.
    if (isAsked && !store.getState().HelperValueGetter.title?.includes('promoção')) dispatch(showStatusPrompt())
  })
  for (const digit of '52998224725') dispatch(valueGetterType(digit))
  dispatch(valueGetterConfirm())
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION)
  // A late close cannot be polled for, since the keypad is right at first. The pause gives it time
  // to happen.
  await new Promise(resolve => setTimeout(resolve, 100))
  expect(store.getState().HelperValueGetter).toMatchObject({ visible: true, title: 'CPF para promoção' })
})

test('the question about the coupon that a guest left takes no question of the next one with it', async () => {
  const { dispatch, fill, getState } = await openCounter({
    settings: { general: { saleModel: is.SALEMODEL_SELFCHECKOUT } },
  })
  // Faked before the question is shown, because its timeout must be set on the fake clock.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  await fill({ productList: [makeLine()], saleStatus: is.STATUS_CONFIRMING_DOCUMENT_PRINT })
  await dispatch(showStatusConfirmation())
  const titles = () => getState().HelperDialog.dialogs.map(({ title }) => title)
  expect(titles()).toEqual(['Impressão do cupom'])
  dispatch({ type: 'HELPER_DIALOG_SHIFT' })
  dispatch(dialogShow({ title: 'Cancelar a compra?' }))
  // 30 seconds are past the 20 after which the print question is removed, though the guest's
  // dialog has already gone.
  vi.advanceTimersByTime(30_000)
  expect(titles()).toEqual(['Cancelar a compra?'])
})
