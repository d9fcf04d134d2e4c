import type { AppThunk } from '@/core/store'
import { savePreSale } from '@/order/presale/savePreSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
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
    async (dispatch, getState) => {
      if (getState().SceneSale.budgetOringinId) {
        // The budget would stay open, and its customer's money would pay both.
        const interactiveError = 'Esta venda efetiva um orçamento. Finalize-a ou cancele-a.'
        return dispatch(updateSaleReducer({ interactiveError }))
      }
      await dispatch(savePreSale(() => dispatch(resetSaleState()), forcePrint, { mustReachPortal: true }))
    },
    { joinAs: 'putPreSaleAway', locks: true },
  )
}
