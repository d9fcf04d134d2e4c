import { defineSlice } from '@/core/defineSlice'

/** What the on-screen keyboard types into. */
export type KeyboardField = HTMLInputElement | HTMLTextAreaElement

interface HelperKeyboardState {
  /** The keyboard itself, once it is mounted. */
  keyboard: { setInput(text: string): void } | null
  inputElement: KeyboardField | null
  /** Hears of each key, beside the field's own events. */
  onInputChange: ((event: { target: KeyboardField }) => void) | null
  visible: boolean
}

export const HelperKeyboard = defineSlice<HelperKeyboardState>('HELPER_KEYBOARD', {
  keyboard: null,
  inputElement: null,
  onInputChange: null,
  visible: false,
})
