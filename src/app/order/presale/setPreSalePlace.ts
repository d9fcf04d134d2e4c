import type { AppThunk } from '@/core/store'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { continuePreSaleOpening } from './continuePreSaleOpening'
import { savePreSale } from './savePreSale'

/**
 * The answer to a question that a presale asks as it is opened: at which table it is served. Goes on with what the opening still
 * asks. Guests who change tables later: `movePreSale`.
 */
export function setPreSalePlace(preSalePlace: string, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return runSaleCommand(async dispatch => {
    dispatch(updateSaleReducer({ preSalePlace, interactiveHumanIn: '', interactiveHumanOut: '' }))
    const goOn = () => {
      done()
      return dispatch(continuePreSaleOpening())
    }
    await dispatch(savePreSale(goOn))
  })
}
