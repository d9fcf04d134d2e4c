import type { AppThunk } from '@/core/store'
import { valueGetterType } from '@/core/valueGetter/valueGetter'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { KeyPress } from './keyPress'

/** Begins the next sale with its first key. */
export function startSaleWithKey(press: KeyPress): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(runSaleCommand(finishSaleEarly(), { locks: true }))
    // The touch counter may ask for a comanda first: its keypad gets the other digits, too.
    if (getState().HelperValueGetter.visible) dispatch(valueGetterType(press.character))
    else await dispatch(press.again())
  }
}
