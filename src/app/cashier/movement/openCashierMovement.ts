import { HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import type { AppThunk } from '@/core/store'
import { isSaleScene } from '@/helper/Function/screen'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { lacksPreSale } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_MOVING_CASHIER, STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Shows the movement wizard at its first step. */
export function openCashierMovement(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(HelperCashierMovement.updateReducer({ ...HelperCashierMovement.initialState, visible: true }))
    if (isSaleScene()) dispatch(updateSaleReducer({ saleStatus: STATUS_MOVING_CASHIER }))
  }
}

export function closeCashierMovement(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(HelperCashierMovement.updateReducer({ visible: false }))
    if (!isSaleScene()) return
    const { SceneSale: sale, HelperSettings: settings } = getState()
    // The next comanda gets nothing that was entered at the products. A drawer that is too full still is.
    if (lacksPreSale(settings, sale)) await dispatch(resetSaleState({ bleedGate: sale.bleedGate }))
    else dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  }
}
