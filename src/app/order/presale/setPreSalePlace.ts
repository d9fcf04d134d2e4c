import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { continuePreSaleOpening } from './continuePreSaleOpening'
import { savePreSale } from './savePreSale'

/** Notes at which table the open presale is served, and goes on with what its opening still asks. */
export function setPreSalePlace(preSalePlace: string): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ preSalePlace, interactiveHumanIn: '', interactiveHumanOut: '' }))
    await dispatch(savePreSale(() => dispatch(continuePreSaleOpening())))
  }
}
