import type { AppThunk } from '@/core/store'
import { savePreSale } from '@/order/presale/preSaleSteps'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'

/** Saves the open presale; the next sale starts only once it is saved. */
export function savePreSaleAndReset(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { presale } = getState().HelperSettings
    const printsNow = presale.printProductionPlace === 'presale_confirmation'
    await dispatch(savePreSale(() => dispatch(resetSaleState()), false, printsNow))
  }
}
