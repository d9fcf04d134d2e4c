import type { AppThunk } from '@/core/store'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

const LIST = 'list'

/** Goes back to the list of customer orders, and from there to a new sale. */
export function closeCustomerOrderView(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const backToList = { customerOrderView: LIST, customerOrderSelected: null, customerOrderPendingReceipt: null }
    const isListShown = getState().SceneSale.customerOrderView === LIST
    await dispatch(isListShown ? resetSaleState() : updateSaleReducer(backToList))
  }
}
