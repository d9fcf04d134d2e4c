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

/** The button on which the key stands. */
export function findButtonOfKey(buttons: readonly DialogButton[], key: string): number {
  return buttons.findIndex((_, index) => getButtonKeyLabel(buttons, index).toLowerCase() === key.toLowerCase())
}

/** The key that stands in the button's corner: its own hotkey, else, among several, the digit of its place. */
export function getButtonKeyLabel(buttons: readonly DialogButton[], index: number): string {
  const hotkey = hotkeyOf(buttons[index])
  if (/^(.|f\d|f1[0-2])$/.test(hotkey)) return buttons[index]?.hotkey ?? ''
  const digit = String(index + 1)
  // The menu of a card library numbers its answers itself, and leaves numbers out.
  const isTaken = buttons.some(button => hotkeyOf(button) === digit)
  return buttons.length > 1 && index < 9 && !isTaken ? digit : ''
}

/** 1 for the next button, -1 for the one before, 0 for a key that doesn't move. */
export function getDialogStep(key: string, actions: readonly KeyAction[]): number {
  const means = (keys: string[], names: KeyAction[]) => keys.includes(key) || names.some(name => actions.includes(name))
  if (means(['ArrowRight', 'ArrowDown'], ['MOVE_DOWN', 'MOVE_RIGHT'])) return 1
  return means(['ArrowLeft', 'ArrowUp'], ['MOVE_UP', 'MOVE_LEFT']) ? -1 : 0
}
