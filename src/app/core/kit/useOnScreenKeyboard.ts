import { useEffect, useRef } from 'react'
import { hideVirtualKeyboard, showVirtualKeyboard } from '@/core/onScreenKeyboard/virtualKeyboard'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { type AppThunk, useAppDispatch } from '@/core/store'

/** What a field needs so that a touch screen offers its keyboard while the field has the focus. */
export function useOnScreenKeyboard(onType: (text: string) => void) {
  const dispatch = useAppDispatch()
  const type = useRef(onType)
  const field = useRef<KeyboardField | null>(null)
  useEffect(() => {
    type.current = onType
  })
  // A field that is taken off the screen never hears that it lost the focus.
  useEffect(() => () => void dispatch(closeFor(field.current)), [dispatch])

  return {
    open: (event: { currentTarget: KeyboardField }) => {
      field.current = event.currentTarget
      dispatch(showVirtualKeyboard(event.currentTarget, ({ target }) => type.current(target.value)))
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
