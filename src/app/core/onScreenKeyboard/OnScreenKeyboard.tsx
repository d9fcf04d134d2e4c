import { lazy, Suspense, useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { useAppDispatch, useAppState } from '@/core/store'
import { updateKeyboardReducer } from './virtualKeyboard'

const KeyboardKeys = lazy(() => import('./KeyboardKeys'))

/** A keyboard at the foot of the window that types into the field which asked for it. */
export function OnScreenKeyboard() {
  const dispatch = useAppDispatch()
  const { visible, inputElement, onInputChange } = useAppState(state => state.HelperKeyboard)
  const keyboard = useRef<{ setInput(text: string): void } | null>(null)

  useEffect(() => {
    if (!visible || !inputElement) return
    keyboard.current?.setInput(inputElement.value)
    // Scenes and dialogs leave room for the keyboard (overlays.css); the field moves out from under it.
    document.documentElement.classList.add('with-keyboard')
    inputElement.scrollIntoView({ block: 'nearest' })
    return () => document.documentElement.classList.remove('with-keyboard')
  }, [visible, inputElement])

  if (!visible || !inputElement) return null

  const type = (text: string) => {
    inputElement.value = text
    onInputChange?.({ target: inputElement })
    // The field may have refused part of it, a letter in a number for instance.
    requestAnimationFrame(() => keyboard.current?.setInput(inputElement.value))
  }
  return createPortal(
    // The focus stays in the field, or every key would close the keyboard.
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the pointer from moving the focus
    <div
      className="OnScreenKeyboard"
      onMouseDown={event => event.preventDefault()}
      // The real keyboard or a scanner may have written into the field since the last touch.
      onPointerDownCapture={() => keyboard.current?.setInput(inputElement.value)}
    >
      <Suspense fallback={null}>
        <KeyboardKeys
          onReady={instance => {
            keyboard.current = instance
            instance.setInput(inputElement.value)
            dispatch(updateKeyboardReducer({ keyboard: instance }))
          }}
          onType={type}
          // A field without a limit says -1.
          maxLength={inputElement.maxLength > 0 ? inputElement.maxLength : undefined}
        />
      </Suspense>
    </div>,
    document.body,
  )
}
