import type { AppThunk } from '@/core/store'
import { showStatusConfirmation, showStatusPrompt } from '@/sale/input/statusPrompts'
import { useStatusReaction } from './useStatusReaction'

/** What a status asks opens as a dialog or as a keypad: there is no prompt band here. */
export function StatusPrompts() {
  useStatusReaction(askOperator)
  return null
}

function askOperator(): AppThunk {
  return dispatch => {
    dispatch(showStatusConfirmation())
    dispatch(showStatusPrompt())
  }
}
