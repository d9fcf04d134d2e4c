import type { AppThunk } from '@/core/store'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { clearPaymentMethodAdjustment } from '@/sale/totals/paymentMethodAdjustment'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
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
