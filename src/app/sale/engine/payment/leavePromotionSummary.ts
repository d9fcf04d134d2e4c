import type { AppThunk } from '@/core/store'
import { currentPromotionTrigger } from '@/payment/promotion/promotionTrigger'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PAYMENT_VALUE,
} from '@/type/sale'

/** The promotions are read: on to the ways to pay, or, where one of them brought these, to its amount. */
export function leavePromotionSummary(): AppThunk {
  return (dispatch, getState) => {
    const trigger = currentPromotionTrigger(getState().SceneSale.lastSaleStatus)
    const isMethodChosen = trigger === PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
    const saleStatus = isMethodChosen ? STATUS_WAITING_PAYMENT_VALUE : STATUS_WAITING_PAYMENT_METHOD
    dispatch(updateSaleReducer({ saleStatus }))
  }
}
