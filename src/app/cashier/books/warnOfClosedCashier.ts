import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'

/**
 * Tells the operator when no open cashier will book the money that leaves the drawer. It only warns: the sale goes on.
 */
export function warnOfClosedCashier(text: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!getState().HelperSettings.cashier.active || (await getOpenCashierControl(getState()))) return
    dispatch(dialogShow({ title: 'Caixa fechado', text }))
  }
}
