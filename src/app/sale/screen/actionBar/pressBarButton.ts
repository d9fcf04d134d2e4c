import type { AppThunk } from '@/core/store'
import { valueGetterCancel, valueGetterConfirm } from '@/core/valueGetter/valueGetter'
import { isSaleScene } from '@/helper/Function/screen'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import type { KeyAction } from '@/type/keyActions'
import { getStatusTraits } from '@/type/statuses'
import { type ActionBarOption, getActionBarOptions } from './getActionBarOptions'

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

/** The keypad passes on the keys that it has no use for: those of the buttons below it do what the buttons do. */
export function pressBelowKeypad(actions: readonly KeyAction[]): AppThunk<boolean> {
  return (dispatch, getState) => {
    const state = getState()
    if (!isSaleScene() || getStatusTraits(state.SceneSale.saleStatus).asks !== 'value') return false
    const isMeant = ({ keyAction }: ActionBarOption) =>
      actions.includes(keyAction) && keyAction !== 'CONFIRM' && keyAction !== 'CANCEL'
    const option = getActionBarOptions(state).find(isMeant)
    if (option) dispatch(pressBarButton(option))
    return option !== undefined
  }
}
