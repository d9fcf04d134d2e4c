import Keyboard, { type SimpleKeyboard } from 'react-simple-keyboard'
import 'react-simple-keyboard/build/css/index.css'

const MAIL_PROVIDERS = ['@gmail.com', '@hotmail.com', '@outlook.com', '@yahoo.com.br', '@icloud.com']
const LAYOUT = {
  default: [
    '1 2 3 4 5 6 7 8 9 0 {bksp}',
    'q w e r t y u i o p',
    'a s d f g h j k l',
    'z x c v b n m . _ @',
    ['{space}', ...MAIL_PROVIDERS].join(' '),
  ],
}

interface KeyboardKeysProps {
  onReady: (keyboard: SimpleKeyboard) => void
  onType: (text: string) => void
  maxLength?: number
}

/** The keys of the on-screen keyboard; only touch terminals load them. */
export default function KeyboardKeys({ onReady, onType, maxLength }: KeyboardKeysProps) {
  return (
    <Keyboard
      layout={LAYOUT}
      display={{ '{bksp}': '← Limpar', '{space}': 'espaço' }}
      mergeDisplay
      preventMouseDownDefault
      keyboardRef={onReady}
      onChange={onType}
      maxLength={maxLength}
    />
  )
}
