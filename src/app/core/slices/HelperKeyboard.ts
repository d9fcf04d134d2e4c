import { defineSlice } from '../defineSlice'

export const HelperKeyboard = defineSlice('HELPER_KEYBOARD', {
  keyboard: null as unknown,
  inputElement: null as HTMLElement | null,
  onInputChange: null as ((value: string) => void) | null,
  visible: false,
})
