import type { AppThunk } from '@/core/store'
import { savePreSale } from '@/order/presale/savePreSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { PRESALETYPE_WAIT } from '@/type/sale'

/** Saves the open presale, for the kitchen too where it prints now; the next sale starts only once it is saved. */
export function savePreSaleAndReset(): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const { HelperSettings: settings, SceneSale: sale } = getState()
    const isForKitchen = sale.preSaleType !== PRESALETYPE_WAIT
    return dispatch(putPreSaleAway(isForKitchen && settings.presale.printProductionPlace === 'presale_confirmation'))
  }
}

/** Leaves the open presale on the Portal, with what was paid of it, and starts a new sale. */
export function putPreSaleAway(forcePrint = false): AppThunk<Promise<void>> {
  return runSaleCommand(
    dispatch => dispatch(savePreSale(() => dispatch(resetSaleState()), forcePrint, { mustReachPortal: true })),
    { joinAs: 'putPreSaleAway', locks: true },
  )
}
