import type { AppThunk } from '@/core/store'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { KeyPress } from './keyPress'

/** Begins the next sale with its first key. */
export function startSaleWithKey(press: KeyPress): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(runSaleCommand(finishSaleEarly(), { locks: true }))
    await dispatch(press.again())
  }
}
