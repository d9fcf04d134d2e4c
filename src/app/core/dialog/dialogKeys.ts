/** Which button of a dialog a key means. */

import type { DialogButton } from '@/core/slices/HelperDialog'
import type { KeyAction } from '@/type/keyActions'

const ESCAPE = ['escape', 'esc']
const hotkeyOf = (button: DialogButton | undefined) => button?.hotkey?.toLowerCase() ?? ''
const isNamed = (hotkey: string) => hotkey === 'enter' || ESCAPE.includes(hotkey)

/**
 * What Enter presses until the operator moves on, and what the countdown presses in any case: without an "enter" the
 * first that was written, wherever it stands.
 */
export function getDefaultButton(buttons: readonly DialogButton[]): DialogButton | undefined {
  return buttons.find(button => hotkeyOf(button) === 'enter') ?? buttons[0]
}

/** The way out: the button that names Escape, or the only one. */
export function findEscapeButton(buttons: readonly DialogButton[]): number {
  const index = buttons.findIndex(button => ESCAPE.includes(hotkeyOf(button)))
  return index < 0 && buttons.length === 1 ? 0 : index
}

/** The button with the key as its own hotkey, else, among several, the one at the digit's position. */
export function findButtonOfKey(buttons: readonly DialogButton[], key: string, keyCode: number): number {
  const own = buttons.findIndex(button => !isNamed(hotkeyOf(button)) && hotkeyOf(button) === key.toLowerCase())
  if (own >= 0 || buttons.length < 2) return own
  const position = keyCode - 49
  return /^\d$/.test(key) && position >= 0 && position < buttons.length ? position : -1
}

/** The key that stands in the button's corner. */
export function getButtonKeyLabel(buttons: readonly DialogButton[], index: number): string {
  const hotkey = hotkeyOf(buttons[index])
  if (!isNamed(hotkey) && /^(.|f\d|f1[0-2])$/.test(hotkey)) return buttons[index]?.hotkey ?? ''
  return buttons.length > 1 && index < 9 ? String(index + 1) : ''
}

/** 1 for the next button, -1 for the one before, 0 for a key that doesn't move. */
export function getDialogStep(key: string, actions: readonly KeyAction[]): number {
  const means = (keys: string[], names: KeyAction[]) => keys.includes(key) || names.some(name => actions.includes(name))
  if (means(['ArrowRight', 'ArrowDown'], ['MOVE_DOWN', 'MOVE_RIGHT'])) return 1
  return means(['ArrowLeft', 'ArrowUp'], ['MOVE_UP', 'MOVE_LEFT']) ? -1 : 0
}
