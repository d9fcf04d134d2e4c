import { HelperKeyboard, type KeyboardField } from '@/core/slices/HelperKeyboard'
import type { AppThunk } from '@/core/store'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'

export const updateKeyboardReducer = HelperKeyboard.updateReducer

/** Shows the on-screen keyboard for a field, on terminals that have it turned on. */
export function showVirtualKeyboard(
  inputElement: KeyboardField,
  onInputChange: ((event: { target: KeyboardField }) => void) | null = null,
): AppThunk {
  return dispatch => {
    if (isVirtualKeyboardOn()) dispatch(updateKeyboardReducer({ inputElement, onInputChange, visible: true }))
  }
}

export function hideVirtualKeyboard(): AppThunk {
  return (dispatch, getState) => {
    // A keyboard that is shown goes away, also when the Portal turned it off in the meantime.
    if (!isVirtualKeyboardOn() && !getState().HelperKeyboard.visible) return
    dispatch(updateKeyboardReducer({ inputElement: null, onInputChange: null, keyboard: null, visible: false }))
  }
}

export function isVirtualKeyboardOn(): boolean {
  return getLocalSettings().general?.activeVirtualKeyboard === true
}
