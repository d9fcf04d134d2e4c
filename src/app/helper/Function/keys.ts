import type { HotkeyBindings, KeyAction } from '@/type/keyActions'

interface WithHotkeys {
  readonly hotkey?: Readonly<HotkeyBindings> | null
}

/** The commands bound to a key, in the order of the bindings; the sale's status decides which of them acts. */
export function getHotkeyActions(
  keyCode: number | string | null | undefined,
  stateOrSettings: WithHotkeys | { readonly HelperSettings: WithHotkeys },
): KeyAction[] {
  if (keyCode === null || keyCode === undefined) return []
  const settings = 'HelperSettings' in stateOrSettings ? stateOrSettings.HelperSettings : stateOrSettings
  const bindings = Object.entries(settings.hotkey ?? {}) as [KeyAction, number | string | null][]
  return bindings.filter(([, code]) => code !== null && String(code) === String(keyCode)).map(([action]) => action)
}

/** The keypad's digits are those of the main row. */
export function foldKeypad(keyCode: number): number {
  return keyCode >= 96 && keyCode <= 105 ? keyCode - 48 : keyCode
}

const SILENT_KEYS = [27, 8, 9, 20, 16, 17, 91, 92, 13, 18]
const PLAIN_CHARACTERS: Record<number, string> = { 32: ' ', 106: '*', 188: ',', 189: '-', 190: '.' }
const SHIFT_CHARACTERS: Record<number, string> = { 50: '@', 56: '*', 189: '_' }

/** The character that a key types: false for keys that type none, nothing for keys unknown here. */
export function keyCodeToChar(keyCode: unknown, shift: unknown = false): string | false | undefined {
  if (typeof keyCode !== 'number' || typeof shift !== 'boolean' || SILENT_KEYS.includes(keyCode)) return false
  if (keyCode >= 112 && keyCode <= 123) return `F${keyCode - 111}`
  const code = foldKeypad(keyCode)
  const isLetter = code >= 65 && code <= 90
  if (shift) return isLetter ? String.fromCharCode(code) : SHIFT_CHARACTERS[code]
  if (isLetter) return String.fromCharCode(code).toLowerCase()
  return isDigitKeyCode(code) ? String.fromCharCode(code) : PLAIN_CHARACTERS[code]
}

/** The key that chooses a payment method. The Portal may send its code as text. */
export function getPaymentMethodKey({ hotkey }: { hotkey?: string | number | null }): string | undefined {
  return (hotkey && keyCodeToChar(Number(hotkey))) || undefined
}

/** The digits of the main row and of the keypad. */
export function isDigitKeyCode(keyCode: number): boolean {
  return (keyCode >= 48 && keyCode <= 57) || (keyCode >= 96 && keyCode <= 105)
}
