/*
 * Returns the sale from a chosen payment method to the choice of one, as a single sale command.
 */
import type { AppThunk } from '@/core/store'
import { leavePaymentMethod } from '@/sale/engine/promotion/methodPromotions'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** Back to the choice of a method, without what the last one brought. */
export function backToPaymentMethods(): AppThunk<Promise<void>> {
  return runSaleCommand(async dispatch => {
    // Awaited first, so the method's adjustment is off the sale before the choice shows again. The
    // card number and the typed input go afterwards.
    await dispatch(leavePaymentMethod())
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, paymentCardNsu: '' }))
    dispatch(setInteractiveHuman(''))
  })
}
