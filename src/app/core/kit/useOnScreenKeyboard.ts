import { useEffect, useRef } from 'react'
import { flushSync } from 'react-dom'
import { hideVirtualKeyboard, isVirtualKeyboardOn, showVirtualKeyboard } from '@/core/onScreenKeyboard/virtualKeyboard'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { type AppThunk, useAppDispatch } from '@/core/store'

/** What a field needs so that a touch screen offers its keyboard while the field has the focus. */
export function useOnScreenKeyboard() {
  const dispatch = useAppDispatch()
  const field = useRef<KeyboardField | null>(null)
  // A field that is taken off the screen never hears that it lost the focus.
  useEffect(() => () => void dispatch(closeFor(field.current)), [dispatch])

  return {
    open: (event: { currentTarget: KeyboardField }) => {
      field.current = event.currentTarget
      dispatch(showVirtualKeyboard(event.currentTarget))
    },
    /** For a date or a time, which no letter key could write. */
    openPicker: ({ currentTarget }: { currentTarget: KeyboardField }) => {
      if (!isVirtualKeyboardOn() || !(currentTarget instanceof HTMLInputElement)) return
      // The keyboard of the last field closes, and this field moves: the picker opens where it stands then.
      flushSync(() => currentTarget.focus())
      currentTarget.scrollIntoView({ block: 'nearest' })
      currentTarget.showPicker()
    },
    close: () => dispatch(closeFor(field.current)),
  }
}

/** Another field may have taken the keyboard over in the meantime. */
function closeFor(field: KeyboardField | null): AppThunk {
  return (dispatch, getState) => {
    if (field && getState().HelperKeyboard.inputElement === field) dispatch(hideVirtualKeyboard())
  }
}
