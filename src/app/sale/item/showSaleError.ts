import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Tells the operator under the prompt what went wrong, with an empty input line. The text is markup. */
export function showSaleError(text: string): AppThunk<void> {
  return dispatch => {
    dispatch(updateSaleReducer({ interactiveError: text, interactiveHumanIn: '', interactiveHumanOut: '' }))
  }
}
