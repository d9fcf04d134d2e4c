/*
 * Draws the keys with react-simple-keyboard and turns a press into a call to its owner, who does
 * the editing.
 */
import Keyboard, { type SimpleKeyboard } from 'react-simple-keyboard'
import 'react-simple-keyboard/build/css/index.css'

const LAYOUT = {
  default: [
    '1 2 3 4 5 6 7 8 9 0 {bksp}',
    'q w e r t y u i o p',
    'a s d f g h j k l {enter} {close}',
    'z x c v b n m {space} . _ @',
    '@gmail.com @hotmail.com @outlook.com @yahoo.com.br @icloud.com',
  ],
}

interface KeyboardKeysProps {
  onReady: (keyboard: SimpleKeyboard) => void
  onType: (text: string) => void
  onDelete: () => void
}

/** The keys of the on-screen keyboard; only touch terminals load them. "Enter" and "Fechar" act when they are let go. */
export default function KeyboardKeys({ onReady, onType, onDelete }: KeyboardKeysProps) {
  const press = (key: string) => {
    // Enter and close are left out here; otherwise their names in braces would be typed as text.
    if (key === '{bksp}') onDelete()
    else if (key !== '{enter}' && key !== '{close}') onType(key === '{space}' ? ' ' : key)
  }
  return (
    <Keyboard
      layout={LAYOUT}
      display={{ '{bksp}': '← Limpar', '{space}': 'espaço', '{enter}': 'Enter', '{close}': 'Fechar' }}
      mergeDisplay
      preventMouseDownDefault
      keyboardRef={onReady}
      onKeyPress={press}
    />
  )
}
