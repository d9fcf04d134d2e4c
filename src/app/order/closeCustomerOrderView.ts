import type { AppThunk } from '@/core'
import { resetSaleState, updateSaleReducer } from '@/sale/engine'

const LIST = 'list'

/** Goes back to the list of customer orders, and from there to a new sale. */
export function closeCustomerOrderView(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const backToList = { customerOrderView: LIST, customerOrderSelected: null, customerOrderPendingReceipt: null }
    const isListShown = getState().SceneSale.customerOrderView === LIST
    await dispatch(isListShown ? resetSaleState() : updateSaleReducer(backToList))
  }
}
