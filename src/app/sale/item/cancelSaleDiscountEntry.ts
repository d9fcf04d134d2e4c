import type { AppThunk } from '@/core'
import { updateSaleReducer } from '@/sale/engine'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

export function cancelSaleDiscountEntry(): AppThunk<void> {
  return dispatch => {
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PAYMENT_METHOD,
        interactiveHumanIn: '',
        interactiveHumanOut: '',
        totalDiscount: 0,
      }),
    )
  }
}
