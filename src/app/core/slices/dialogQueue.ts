import type { AppState, AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import type { DialogDescriptor } from './HelperDialog'

/** What a caller may leave out of a dialog. One that it closes itself, with `dialogRemove`, has an id of the caller's. */
export type DialogRequest = Partial<DialogDescriptor>

/** Queues a dialog; it is shown once the dialogs before it are answered. */
export function dialogShow(request: DialogRequest): AppThunk {
  return dispatch => {
    const payload: DialogDescriptor = {
      title: null,
      text: null,
      buttons: [{ text: 'Ok', color: 'success', icon: 'check', hotkey: 'enter' }],
      hideOnButtonClick: true,
      focusOnClose: null,
      belongsToSale: false,
      allowNumericKeys: false,
      dialogId: crypto.randomUUID(),
      ...request,
    }
    dispatch({ type: 'HELPER_DIALOG_PUSH', payload })
  }
}

/** Removes the dialog at the front, whichever it is, and gives the focus to the element it names. */
export function dialogHide(): AppThunk {
  return (dispatch, getState) => {
    const [closed] = getState().HelperDialog.dialogs
    dispatch({ type: 'HELPER_DIALOG_SHIFT' })
    const selector = closed?.focusOnClose
    // Once the dialog is off the screen: until then it keeps the focus, and then gives it back to who had it before.
    if (selector) queueMicrotask(() => document.querySelector<HTMLElement>(selector)?.focus())
  }
}

/** Removes one dialog, wherever it stands in the queue. */
export function dialogRemove(dialogId: string | undefined): AppThunk {
  return dispatch => {
    dispatch({ type: 'HELPER_DIALOG_REMOVE', payload: dialogId })
  }
}

/** A plain notice with "Ok"; the text comes from outside and is shown as it is. */
export function showAlert(text: string): AppThunk {
  return dialogShow({ text: escapeHtml(text) })
}

/** Asks yes or no: "Voltar" and "Confirmar". */
export function dialogConfirm(
  title: string | null,
  text: string | null,
  onConfirm: () => unknown = () => {},
  onBack: () => unknown = () => {},
): AppThunk {
  return dialogShow({
    title,
    text,
    buttons: [
      { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: onBack },
      { text: 'Confirmar', color: 'success', icon: 'check', hotkey: 'enter', onClick: onConfirm },
    ],
    hideOnButtonClick: true,
    isConfirmation: true,
  })
}

/** Changes the dialog at the front of the queue. To change another one, wait until it stands there. */
export function dialogUpdate(fields: DialogRequest): AppThunk {
  return (dispatch, getState) => {
    const [front] = getState().HelperDialog.dialogs
    dispatch({ type: 'HELPER_DIALOG_UPDATE', payload: { ...front, ...fields } })
  }
}

/** While this holds, keys belong to the dialog. */
export function hasDialogWithButtons(state: Pick<AppState, 'HelperDialog'>): boolean {
  return (state.HelperDialog.dialogs[0]?.buttons?.length ?? 0) > 0
}

/** The change is read, and the next sale begins over it with a digit. */
export function isHeldByDialog(state: Pick<AppState, 'HelperDialog'>): boolean {
  return hasDialogWithButtons(state) && !state.HelperDialog.dialogs[0]?.allowNumericKeys
}
