import type { AppThunk } from '@/core'
import { setInteractiveHuman } from '@/sale/input'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { runSaleCommand } from '../state/runSaleCommand'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { clearPaymentMethodAdjustment } from '../totals/paymentMethodAdjustment'
import { restoreSaleBeforePromotions, SALE_BEFORE_METHOD } from './saleBeforePromotions'

/** Back to the choice of a method, without what the last one brought. */
export function backToPaymentMethods(): AppThunk<Promise<void>> {
  return runSaleCommand(async dispatch => {
    const isRestored = await dispatch(restoreSaleBeforePromotions(SALE_BEFORE_METHOD))
    if (!isRestored) await dispatch(clearPaymentMethodAdjustment())
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PAYMENT_METHOD,
        paymentMethodAdjustment: null,
        paymentCardNsu: '',
      }),
    )
    dispatch(setInteractiveHuman(''))
  })
}
