// @vitest-environment jsdom
import { expect, test } from 'vitest'
import type { KeyNote } from '@/core/keyboard/keyRoad'
import { createAppStore } from '@/core/store'
import { getHotkeyActions } from '@/helper/Function/keys'
import type { CashierRow } from '@/type/CashierRow'
import { updateCashierOpenClose } from './cashierOpenClose'
import { handleCashierOpenCloseKey } from './enterCashierAmounts'

/**
 * Its character code is 8, the key code of Backspace, so one string can hold digits and
 * corrections alike.
 */
const BACKSPACE = '\b'
/**
 * Each digit shifts the amount one place: 1, 2, 3, 4, 5 give 0.01, 0.12, 1.23, 12.34 and 123.45.
 * Seven nines reach 99999.99, and the 0 after them must not make it 999999.90.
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
    // A store of its own for each case, so no amount carries over.
    const { dispatch, getState } = createAppStore()
    const row = { idpaymentmethod: 'cash', name: 'Dinheiro', value: start } as CashierRow
    dispatch(updateCashierOpenClose({ paymentMethodList: [row] }))
    for (const key of keys) {
      // For the digits, too, character code and key code are the same.
      const keyCode = key.charCodeAt(0)
      const note = { keyCode, actions: getHotkeyActions(keyCode, getState()), owner: 'scene' } as unknown as KeyNote
      // Calls the handler directly, without the key road or a drawn scene.
      dispatch(handleCashierOpenCloseKey(new KeyboardEvent('keydown', { keyCode }), note))
    }
    expect(getState().SceneCashierOpenClose.paymentMethodList[0]?.value).toBe(value)
  })
}
