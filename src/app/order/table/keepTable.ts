import type { AppState, AppThunk } from '@/core/store'
import { fetchPreSale, IN_BACKGROUND } from '@/order/portal/preSaleCalls'
import { insertPreSale } from '@/order/presale/insertPreSale'
import { savePreSale } from '@/order/presale/savePreSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { getSaleCommandsEnd } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** The table that this tablet stands on. */
export function getFixedTable({ HelperSettings }: AppState): string {
  return String(HelperSettings.presale.fixedPresaleIdentificator ?? '').trim()
}

/** Opens the table's presale for the sale on screen, or starts a new sale once that presale is paid or the table another. */
export function keepTable(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await getSaleCommandsEnd(getState)
    const table = getFixedTable(getState())
    const { selectedPreSale } = getState().SceneSale
    const startNewSale = () => dispatch(resetSaleState())
    if (selectedPreSale?.identificator === table) {
      const isPaid = !(await fetchPreSale(selectedPreSale, IN_BACKGROUND))
      if (isPaid && getState().SceneSale.selectedPreSale?.idpresale === selectedPreSale.idpresale) await startNewSale()
      return
    }
    // The last failure is still on screen.
    if (getState().HelperDialog.dialogs.length > 0) return
    if (selectedPreSale) return dispatch(savePreSale(startNewSale, false, { mustReachPortal: true }))
    if (!table) return
    dispatch(updateSaleReducer({ preSaleIdentificator: table, preSalePlace: table }))
    await dispatch(insertPreSale())
  }
}
