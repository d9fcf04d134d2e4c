import type { FocusEvent } from 'react'
import { hideVirtualKeyboard, showVirtualKeyboard } from '../onScreenKeyboard/virtualKeyboard'
import type { KeyboardField } from '../slices/HelperKeyboard'
import { useAppDispatch } from '../store'

/** What a field needs so that a touch screen offers its keyboard while the field has the focus. */
export function useOnScreenKeyboard(onType: (text: string) => void) {
  const dispatch = useAppDispatch()
  return {
    open: (event: FocusEvent<KeyboardField>) =>
      dispatch(showVirtualKeyboard(event.currentTarget, ({ target }) => onType(target.value))),
    close: () => dispatch(hideVirtualKeyboard()),
  }
}
