import { useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import Keyboard, { type SimpleKeyboard } from 'react-simple-keyboard'
import { useAppDispatch, useAppState } from '../store'
import { updateKeyboardReducer } from './virtualKeyboard'

const MAIL_PROVIDERS = ['@gmail.com', '@hotmail.com', '@outlook.com', '@yahoo.com.br', '@icloud.com']
const LAYOUT = {
  default: [
    '1 2 3 4 5 6 7 8 9 0 {bksp}',
    'q w e r t y u i o p',
    'a s d f g h j k l',
    'z x c v b n m . _ @',
    MAIL_PROVIDERS.join(' '),
  ],
}

/** A keyboard at the foot of the window that types into the field which asked for it. */
export function OnScreenKeyboard() {
  const dispatch = useAppDispatch()
  const { visible, inputElement, onInputChange } = useAppState(state => state.HelperKeyboard)
  const keyboard = useRef<SimpleKeyboard | null>(null)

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
    <div className="OnScreenKeyboard" onMouseDown={event => event.preventDefault()}>
      <Keyboard
        layout={LAYOUT}
        display={{ '{bksp}': '← Limpar' }}
        mergeDisplay
        preventMouseDownDefault
        keyboardRef={instance => {
          keyboard.current = instance
          instance.setInput(inputElement.value)
          dispatch(updateKeyboardReducer({ keyboard: instance }))
        }}
        onChange={type}
      />
    </div>,
    document.body,
  )
}
