/** What the identified customer bought before, and the way back from it. */

import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

export function closeCustomerLastPurchases(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT })
}

/** Selects a purchase; beyond the ends of the list it stays at the last one there. */
export function selectCustomerLastPurchase(index: number): AppThunk<void> {
  return (dispatch, getState) => {
    const { length } = getState().SceneSale.customerLastPurchases
    if (length === 0) return
    dispatch(updateSaleReducer({ customerLastPurchasesSelectedIndex: Math.max(0, Math.min(index, length - 1)) }))
  }
}
