/** Which button of a dialog a key means. */

import type { DialogButton } from '@/core/slices/HelperDialog'
import type { KeyAction } from '@/type/keyActions'

const hotkeyOf = (button: DialogButton | undefined) => button?.hotkey?.toLowerCase() ?? ''

const isEscape = (button: DialogButton) => ['escape', 'esc'].includes(hotkeyOf(button))

/** What Enter presses until the operator moves on, and what the countdown presses in any case. */
export function findDefaultButton(buttons: readonly DialogButton[]): number {
  return Math.max(
    0,
    buttons.findIndex(button => hotkeyOf(button) === 'enter'),
  )
}

export function findEscapeButton(buttons: readonly DialogButton[]): number {
  const index = buttons.findIndex(isEscape)
  return index < 0 && buttons.length === 1 ? 0 : index
}

/** One character, or F1 to F12. */
const getOwnKey = ({ hotkey = '' }: Pick<DialogButton, 'hotkey'>) => (/^(.|f\d|f1[0-2])$/i.test(hotkey) ? hotkey : '')

/** A button's own hotkey comes before the digit of a place. */
export function findButtonOfKey(buttons: readonly DialogButton[], key: string): number {
  const own = buttons.findIndex(button => getOwnKey(button).toLowerCase() === key.toLowerCase())
  const place = Number(key) - 1
  return own < 0 && buttons.length > 1 && place in buttons ? place : own
}

/** The key that stands in the button's corner: its own hotkey, else, among several, the digit of its place. */
export function getButtonKeyLabel(buttons: readonly DialogButton[], index: number): string {
  return getOwnKey(buttons[index] ?? {}) || (buttons.length > 1 && index < 9 ? String(index + 1) : '')
}

/** 1 for the next button, -1 for the one before, 0 for a key that doesn't move. */
export function getDialogStep(key: string, actions: readonly KeyAction[]): number {
  const means = (keys: string[], names: KeyAction[]) => keys.includes(key) || names.some(name => actions.includes(name))
  if (means(['ArrowRight', 'ArrowDown'], ['MOVE_DOWN', 'MOVE_RIGHT'])) return 1
  return means(['ArrowLeft', 'ArrowUp'], ['MOVE_UP', 'MOVE_LEFT']) ? -1 : 0
}
