import type { AppThunk } from '@/core/store'
import { valueGetterCancel, valueGetterConfirm } from '@/core/valueGetter/valueGetter'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import type { ActionBarOption } from './getActionBarOptions'

/** A button does what its key does: Enter and Escape end the value entry that stands over the sale, with what was typed. */
export function pressBarButton(option: ActionBarOption): AppThunk<unknown> {
  return (dispatch, getState) => {
    const { keyAction, isEmptyActionsEscape, isStuckOverlayEscape } = option
    if (getState().HelperValueGetter.visible && !isStuckOverlayEscape) {
      if (keyAction === 'CONFIRM') return dispatch(valueGetterConfirm())
      if (keyAction === 'CANCEL') return dispatch(valueGetterCancel())
    }
    return dispatch(handleSaleKeyPress({ keyAction, isEmptyActionsEscape, isStuckOverlayEscape }))
  }
}
