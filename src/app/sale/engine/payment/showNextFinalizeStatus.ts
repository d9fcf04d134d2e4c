import type { AppThunk } from '@/core/store'
import { nextFinalizeStatusEvent } from '@/payment/finalize/postSale'

/** Goes on from the change: to the next question after the sale, or to the next customer. */
export function showNextFinalizeStatus(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(nextFinalizeStatusEvent())
  }
}
