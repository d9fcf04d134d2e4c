// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test } from 'vitest'
import { type KeyNote, openKeyRoad } from '@/core/keyboard/keyRoad'
import { createAppStore } from '@/core/store'
import { getHotkeyActions } from '@/helper/Function/keys'
import { openTestSale } from '@/sale/engine/openTestSale'
import { tellLostText } from '@/sale/item/tellLostText'
import type { CashierRow } from '@/type/CashierRow'
import { CashierOpenCloseScene } from './CashierOpenCloseScene'
import { updateCashierOpenClose } from './cashierOpenClose'
import { checkBeforeCashierClose } from './checkBeforeClosing'
import { handleCashierOpenCloseKey } from './enterCashierAmounts'

const BACKSPACE = '\b'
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
    for (const key of keys) {
      const keyCode = key.charCodeAt(0)
      const note = { keyCode, actions: getHotkeyActions(keyCode, getState()), owner: 'scene' } as unknown as KeyNote
      dispatch(handleCashierOpenCloseKey(new KeyboardEvent('keydown', { keyCode }), note))
    }
    expect(getState().SceneCashierOpenClose.paymentMethodList[0]?.value).toBe(value)
  })
}

test('a drawer of 123,45 is not stored as 23,45: the amount may be typed before its row is there', async () => {
  const cash = { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', active: 1, cashierclose: 1 }
  const { dispatch, getState, store } = await openTestSale({
    settings: { system: { loaded: true, initialized: true }, cashier: { active: true } },
    records: { paymentmethod: [cash], cashiercontrol: [{ idcashiercontrol: 'C', opened: new Date() }] },
  })
  onTestFinished(openKeyRoad(store, tellLostText))
  // The test's window has neither.
  Object.assign(document, { execCommand: () => true })
  Element.prototype.scrollIntoView = () => {}
  const press = (digits: string) => {
    for (const key of digits) {
      document.body.dispatchEvent(
        new KeyboardEvent('keydown', { key, keyCode: key.charCodeAt(0), bubbles: true, cancelable: true }),
      )
    }
  }
  const checked = dispatch(checkBeforeCashierClose())
  press('12')
  await checked
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(
    <Provider store={store}>
      <CashierOpenCloseScene />
    </Provider>,
  )
  press('345')
  await expect.poll(() => getState().SceneCashierOpenClose.paymentMethodList[0]?.value).toBe(123.45)
})
