/*
 * Gives up the sale's discount in one state change: `totalDiscount` goes to zero, the input is
 * emptied and the payment method is awaited again.
 */
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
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
