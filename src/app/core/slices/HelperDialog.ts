import type { SliceAction } from '@/core/defineSlice'
import type { ThemeColor } from '@/type/namedColors'

export interface DialogButton {
  /** Drawn as it is: a button may carry a name from outside. */
  text: string
  color?: ThemeColor
  icon?: string
  /** "enter", "escape" (or "esc"), one character, or "F1" to "F12". */
  hotkey?: string
  disabled?: boolean
  onClick?: () => unknown
}

export interface DialogDescriptor {
  title: string | null
  /** Markup; values from outside are escaped by whoever writes the text. */
  text: string | null
  /** From left to right. */
  buttons: DialogButton[]
  hideOnButtonClick: boolean
  /** Selector of the element that gets the focus when the dialog leaves. */
  focusOnClose: string | null
  /** A question of the sale's status: it leaves with the sale's scene. */
  belongsToSale: boolean
  /** Digits still reach the sale while this dialog is shown. */
  allowNumericKeys: boolean
  /** Opens while somebody types: no button is chosen before an arrow, and digits press none. */
  needsChoice?: boolean
  /** Comes up by itself on the way to the payment, and ends what was typed ahead: an amount presses none of its buttons. */
  interrupts?: boolean
  /** Presses the default button after so many seconds. */
  autoConfirmSeconds?: number
  isConfirmation?: boolean
  dialogId: string
}

export interface HelperDialogState {
  dialogs: DialogDescriptor[]
}

/** The queue of dialogs: only the first is shown. */
export function HelperDialog(state: HelperDialogState = { dialogs: [] }, action: SliceAction): HelperDialogState {
  switch (action.type) {
    case 'HELPER_DIALOG_PUSH':
      return { dialogs: [...state.dialogs, action.payload as DialogDescriptor] }
    case 'HELPER_DIALOG_SHIFT':
      return state.dialogs.length ? { dialogs: state.dialogs.slice(1) } : state
    case 'HELPER_DIALOG_REMOVE':
      return { dialogs: state.dialogs.filter(({ dialogId }) => dialogId !== action.payload) }
    case 'HELPER_DIALOG_UPDATE':
      return { dialogs: [action.payload as DialogDescriptor, ...state.dialogs.slice(1)] }
    default:
      return state
  }
}
