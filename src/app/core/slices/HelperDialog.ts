import type { SliceAction } from '../defineSlice'

export interface DialogButton {
  text: string
  color?: string
  icon?: string
  hotkey?: string
  disabled?: boolean
  onClick?: () => unknown
}

export interface DialogDescriptor {
  title: string | null
  /** Markup; values from outside are escaped by whoever writes the text. */
  text: string | null
  buttons: DialogButton[]
  hideOnButtonClick: boolean
  focusOnClose: string | null
  allowNumericKeys: boolean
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
    case 'HELPER_DIALOG_UPDATE':
      return { dialogs: [action.payload as DialogDescriptor, ...state.dialogs.slice(1)] }
    default:
      return state
  }
}
