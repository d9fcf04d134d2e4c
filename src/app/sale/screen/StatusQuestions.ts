/*
 * Follows the sale status and dispatches the question for the consumption type, the priority type,
 * a missing promotion or the change; at other statuses nothing happens.
 */
import { useEffect } from 'react'
import { useAppState, useAppStore } from '@/core/store'
import { askConsumptionType } from '@/sale/engine/payment/askConsumptionType'
import { askPriorityType } from '@/sale/engine/payment/askPriorityType'
import { showPromotionMissingAlert } from '@/sale/engine/payment/showPromotionMissingAlert'
import { showChangeDialog } from '@/sale/input/showChangeDialog'
import {
  STATUS_WAITING_CONSUMPTION_TYPE,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_PRIORITY_TYPE,
  STATUS_WAITING_PROMOTION_MISSING,
} from '@/type/sale'

/** Opens the question that belongs to a status, once, as the sale enters it; draws nothing itself. */
export function StatusQuestions() {
  const store = useAppStore()
  const status = useAppState(state => state.SceneSale.saleStatus)
  // The effect hangs on the status alone, as the store stays the same: other changes to the sale
  // do not ask again. It has no cleanup, so leaving the status closes nothing from here.
  useEffect(() => {
    switch (status) {
      case STATUS_WAITING_CONSUMPTION_TYPE:
        store.dispatch(askConsumptionType())
        return
      case STATUS_WAITING_PRIORITY_TYPE:
        store.dispatch(askPriorityType())
        return
      case STATUS_WAITING_PROMOTION_MISSING:
        store.dispatch(showPromotionMissingAlert())
        return
      case STATUS_WAITING_PAYMENT_CHANGE:
        store.dispatch(showChangeDialog())
    }
  }, [status, store])
  return null
}
