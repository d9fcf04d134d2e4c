import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { resetProduct } from './resetProduct'

/** Ends the entry and tells the operator why. The text is markup. */
export function refuseEntry(message: string): AppThunk<void> {
  return dispatch => {
    dispatch(resetProduct())
    dispatch(updateSaleReducer({ interactiveError: message }))
  }
}
