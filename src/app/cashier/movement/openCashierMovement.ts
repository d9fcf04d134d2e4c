import { HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import type { AppThunk } from '@/core/store'
import { isSaleScene } from '@/helper/Function/screen'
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
    const { saleInitialized, selectedPreSale, initialSaleStatus } = getState().SceneSale
    // Where sales begin with a comanda, its question comes back. What was begun at the products goes on there.
    const saleStatus = (!saleInitialized && !selectedPreSale && initialSaleStatus) || STATUS_WAITING_PRODUCT
    if (isSaleScene()) dispatch(updateSaleReducer({ saleStatus }))
  }
}
