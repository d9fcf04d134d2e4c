// @vitest-environment jsdom
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { DialogHost } from '@/core/dialog/DialogHost'
import { type KeyNote, openKeyRoad, takeKeys } from '@/core/keyboard/keyRoad'
import { dialogHide } from '@/core/slices/dialogQueue'
import { createAppStore } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getHotkeyActions } from '@/helper/Function/keys'
import { sleep } from '@/helper/Function/sleep'
import { openTestSale } from '@/sale/engine/openTestSale'
import { tellLostText } from '@/sale/item/tellLostText'
import type { CashierRow } from '@/type/CashierRow'
import type { DocumentRecord } from '@/type/database'
import { CashierOpenCloseScene } from './CashierOpenCloseScene'
import { updateCashierOpenClose } from './cashierOpenClose'
import { checkBeforeCashierClose } from './checkBeforeClosing'
import { handleCashierOpenCloseKey } from './enterCashierAmounts'

/**
 * As character 8 it doubles as a key code, which lets the loop below treat it like a digit.
 */
const BACKSPACE = '\b'
/**
 * The start value decides what Backspace does. Typed 1234 stands at 12.34 and loses one digit,
 * giving 1.23, while a prefilled 140.96 goes to null in one stroke. Null and 0 are different
 * results: the first still has to be answered.
 */
const CASES = [
  { name: 'cents fill up from the right', start: null, keys: '12345', value: 123.45 },
  { name: 'the first key starts a fresh amount', start: 140.96, keys: '5', value: 0.05 },
  { name: 'a zero is an answer', start: null, keys: '0', value: 0 },
  { name: 'a drawer holds at most 99999.99', start: null, keys: '99999990', value: 99999.99 },
  { name: 'a typed figure can be taken back', start: null, keys: `1234${BACKSPACE}`, value: 1.23 },
  { name: 'the expected amount is taken back whole', start: 140.96, keys: BACKSPACE, value: null },
  {
    name: 'what is taken back entirely has to be informed again',
    start: null,
    keys: `5${BACKSPACE.repeat(2)}`,
    value: null,
  },
]
for (const { name, start, keys, value } of CASES) {
  test(name, () => {
    const { dispatch, getState } = createAppStore()
    const row = { idpaymentmethod: 'cash', name: 'Dinheiro', value: start } as CashierRow
    dispatch(updateCashierOpenClose({ paymentMethodList: [row] }))
    // The keys go in one by one, and each finds the amount that the previous one left in the
    // store.
    for (const key of keys) {
      const keyCode = key.charCodeAt(0)
      const note = { keyCode, actions: getHotkeyActions(keyCode, getState()), owner: 'scene' } as unknown as KeyNote
      dispatch(handleCashierOpenCloseKey(new KeyboardEvent('keydown', { keyCode }), note))
    }
    expect(getState().SceneCashierOpenClose.paymentMethodList[0]?.value).toBe(value)
  })
}

/** A shift that is about to be closed, with a hand that types on. */
async function openShift(sales: Partial<DocumentRecord>[] = []) {
  // Active and part of the closing, so the scene has exactly this row to fill.
  const cash = { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', active: 1, cashierclose: 1 }
  const counter = await openTestSale({
    settings: { system: { loaded: true, initialized: true }, cashier: { active: true }, ifood: { active: true } },
    records: {
      paymentmethod: [cash],
      cashiercontrol: [{ idcashiercontrol: 'C', opened: new Date() }],
      document: sales,
    },
  })
  // Opens the real key road for the test and closes it afterwards, so its listeners do not reach
  // into the next test.
  onTestFinished(openKeyRoad(counter.store, tellLostText))
  // The test's window has neither.
  Object.assign(document, { execCommand: () => true })
  Element.prototype.scrollIntoView = () => {}
  // Sends the digits through the page as a keyboard would, bubbling up from the body, instead of
  // calling a handler. That way the tests cover who receives a key, not just what it does.
  const press = (digits: string) => {
    for (const key of digits) {
      document.body.dispatchEvent(
        new KeyboardEvent('keydown', { key, keyCode: key.charCodeAt(0), bubbles: true, cancelable: true }),
      )
    }
  }
  // Rendering is not finished when this returns, so a test has to poll for what the scene does.
  const draw = (scene: ReactNode) => {
    const root = createRoot(document.body.appendChild(document.createElement('div')))
    onTestFinished(() => root.unmount())
    root.render(<Provider store={counter.store}>{scene}</Provider>)
  }
  return { ...counter, press, draw }
}

test('a drawer of 123,45 is not stored as 23,45: the amount may be typed before its row is there', async () => {
  const { dispatch, getState, press, draw } = await openShift()
  // Deliberately not awaited: 1 and 2 have to arrive while the checks are still running and no
  // scene exists.
  const checked = dispatch(checkBeforeCashierClose())
  press('12')
  await checked
  draw(<CashierOpenCloseScene />)
  // These digits come right after the render call, when the rows may not be loaded yet.
  press('345')
  // All five digits in their order give 123.45; losing the first would leave 23.45.
  await expect.poll(() => getState().SceneCashierOpenClose.paymentMethodList[0]?.value).toBe(123.45)
})

test('an order that the closing asks about can be searched at once: its number is not lost to the drawer', async () => {
  const { dispatch, listTold, press } = await openShift()
  // An order without a sale makes the check end in a question instead of going to the count.
  await db.table('ifoodorder').add({ idifoodorder: 'I', created: new Date(), status: 'PLACED' })
  await dispatch(checkBeforeCashierClose())
  // The first button is the one that leads to the orders. It runs before the dialog is hidden, and
  // from then on the digits no longer belong to a drawer.
  listTold()[0]?.buttons[0]?.onClick?.()
  dispatch(dialogHide())
  // Leaves time for what follows the navigation before the search takes the keys.
  await sleep(50)
  const search = vi.fn()
  onTestFinished(takeKeys('scene', search))
  press('1004')
  // One call for each of the four digits; a smaller number would mean that some were still held
  // back for the count.
  expect(search).toHaveBeenCalledTimes(4)
})

test('a drawer of 123,45 is not stored as 3,45: its 2 answers no question that comes before the rows', async () => {
  // Counts as a pending sale, which is what brings up the question.
  const unsent = { iddocument: 'unsent', status: 'active', operation: 'sale', synchronization: 1 } as const
  // Offline, the check skips the upload and asks at once, so the digits meet an open dialog.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const { dispatch, getState, press, draw } = await openShift([unsent])
  // The dialog has to be really drawn, or nothing would be there to react to a digit.
  draw(<DialogHost />)
  await dispatch(checkBeforeCashierClose())
  for (const digit of '12345') {
    press(digit)
    // The pause lets the dialog act on one digit before the next arrives; sent in one go, a wrong
    // reaction could pass unnoticed.
    await sleep(50)
  }
  // The same single question is still open, so no digit has pressed one of its buttons.
  expect(getState().HelperDialog.dialogs).toMatchObject([{ title: 'Vendas ainda não enviadas à nuvem' }])
})
