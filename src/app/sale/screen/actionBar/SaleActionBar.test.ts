// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { dialogShow } from '@/core/slices/dialogQueue'
import { valueGetterCancel, valueGetterType } from '@/core/valueGetter/valueGetter'
import { makeLine } from '@/sale/engine/openTestSale'
import { showStatusPrompt } from '@/sale/input/statusPrompts'
import { openCounter } from '@/sale/item/counterFixture'
import { openCheckout } from '@/sale/screen/checkoutFixture'
import { CARD_FUNCTION_INVOICE_PAYMENT, runCardOperation } from '@/tef/cardOperations'
import type { KeyAction } from '@/type/keyActions'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { stubShell } from '../../../../../standins/shell/stubShell'
import { getActionBarOptions, isBarInReach } from './getActionBarOptions'
import { pressBarButton } from './pressBarButton'

test('the bar confirms the CPF on the keypad, and nothing below a message', async () => {
  const { dispatch, fill, sale, getState } = await openCounter({
    settings: { general: { saleModel: is.SALEMODEL_CATEGORIZED } },
  })
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  await dispatch(showStatusPrompt())
  // The eleven digits go straight to the value entry, without punctuation. Once confirmed,
  // 24815360294 is held by the sale as 248.153.602-94.
  for (const digit of '24815360294') dispatch(valueGetterType(digit))
  const confirm = getActionBarOptions(getState()).find(({ keyAction }) => keyAction === 'CONFIRM')
  expect([confirm !== undefined, isBarInReach(getState())]).toEqual([true, true])
  if (confirm) await dispatch(pressBarButton(confirm))
  await expect.poll(() => sale().customerCpfCnpj).toBe('248.153.602-94')

  // Confirming has moved the sale on, so the question is set again before a message is laid over
  // it.
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  dispatch(dialogShow({ text: 'O CPF informado não é válido' }))
  // At a touch counter a dialog by itself leaves the bar in reach. The answer is false here
  // because this status keeps the bar open below the keypad, where its CONFIRM would answer the
  // question under the message.
  expect(isBarInReach(getState())).toBe(false)
})

test("while a card invoice's value is asked, the bar offers nothing", async () => {
  window.history.pushState(null, '', '/Sale')
  const { dispatch, sale, getState } = await openCounter({
    settings: { tef: { active: true, model: 'sitef', askCardInvoicePaymentValue: true } },
  })
  // Kept and not awaited: the operation waits for the value, so awaiting it here would stop the
  // test before the cancel that ends it.
  const asked = dispatch(runCardOperation(CARD_FUNCTION_INVOICE_PAYMENT))
  // An empty list also means that the fallback CANCEL was not added, since the value entry has a
  // way out of its own.
  expect(getActionBarOptions(getState())).toEqual([])
  dispatch(valueGetterCancel())
  await asked
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PRODUCT,
    interactiveError: 'Cancelado pelo operador.',
  })
})

/**
 * Sold by weight from the scale, which the weight question needs; the other two questions simply
 * carry it along.
 */
const CHEESE = { idproduct: 'queijo', name: 'QUEIJO PRATO', price: 39.9, unit: 'KG', weight_balance: 1, active: 1 }

test.each([
  [is.STATUS_WAITING_CASHBACK_CPFCNPJ, 'CONSULT_CUSTOMER', is.STATUS_SEARCHING_CUSTOMER],
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT, 'CONSULT_CUSTOMER', is.STATUS_SEARCHING_CUSTOMER],
  [is.STATUS_WAITING_PRODUCT_WEIGHT, 'TOGGLE_WEIGHT_SOURCE', is.STATUS_WAITING_FOR_BALANCE_READING],
] as const)('the keypad of %s leaves %s below it', async (question, keyAction, next) => {
  window.history.pushState(null, '', '/Sale')
  // Only a desktop has a scale; this one says nothing.
  stubShell(() => new Promise(() => {}))
  const { dispatch, fill, sale, getState } = await openCounter({
    settings: { general: { saleModel: is.SALEMODEL_CATEGORIZED }, balance: { active: true } },
  })
  // The line matters: the value entry counts as covering the bar only when the sale is not empty.
  // CONSULT_CUSTOMER must then come through because its status leads back to the keypad, whereas
  // TOGGLE_WEIGHT_SOURCE is let through over any cover.
  await fill({ productList: [makeLine()], product: CHEESE, saleStatus: question })
  await dispatch(showStatusPrompt())
  expect(getState().HelperValueGetter.visible).toBe(true)
  const button = getActionBarOptions(getState()).find(option => option.keyAction === keyAction)
  expect(button).toBeDefined()
  // Not awaited, because the stubbed shell never answers and a reading of the scale might not end.
  // The status tells that the button worked.
  if (button) void dispatch(pressBarButton(button))
  await expect.poll(() => sale().saleStatus).toBe(next)
})

test.each<{ name: string; of: Partial<SceneSaleState>; keys: Partial<Record<KeyAction, string>> }>([
  { name: 'an empty sale', of: {}, keys: { REPRINT_SALE: 'F2', BILL_BUDGET: '', SWITCH_TO_BUDGET: 'F11' } },
  { name: 'a sale', of: { productList: [makeLine()] }, keys: { SAVE_PRESALE: 'F11', SWITCH_TO_BUDGET: '' } },
])('a key that several actions share stands only on the button that it presses: $name', async ({ of, keys }) => {
  // With budgets and waiting sales both switched on, F11 has two meanings: an empty sale switches
  // to a budget, and a sale with a line is saved.
  const { fill, getState } = await openCounter({
    settings: {
      budget: { active: true },
      waitsale: { active: true },
      general: { saleModel: is.SALEMODEL_TRADITIONAL },
    },
  })
  await fill({ saleStatus: is.STATUS_WAITING_PRODUCT, ...of })
  const options = getActionBarOptions(getState())
  // An empty name is not the same as a missing one: the button has to be there, only without its
  // key.
  expect(Object.fromEntries(options.map(({ keyAction, keyName }) => [keyAction, keyName]))).toMatchObject(keys)
})

test('a dialog that covers the buttons of the touch counter leaves a way out, and is reported', async () => {
  const { dispatch, getState, operate, portal } = await openCheckout({
    general: { saleModel: is.SALEMODEL_CATEGORIZED },
  })
  dispatch(dialogShow({ text: 'Aviso' }))
  const reports = async () => (await portal.calls('/logerror')).map(({ fields }) => fields.errortext)
  // The words in brackets are the name that listBarCovers gives to a dialog. The report is sent on
  // its own time, hence the poll.
  await expect.poll(reports).toContainEqual(expect.stringContaining('janela presa (caixa de dialogo)'))
  // The button pressed here is the CANCEL that is added when nothing else offers a way out, and it
  // has to take the dialog away.
  await operate('!Cancelar_ação')
  expect(getState().HelperDialog.dialogs).toEqual([])
})
