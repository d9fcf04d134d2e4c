import type { ConditionList } from '@/type/promotion'
import {
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  type PromotionTrigger,
  type SaleStatus,
  STATUS_WAITING_PAYMENT_METHOD,
} from '@/type/sale'
import { listConditions } from './listConditions'

/** The moment at which a promotion can hold: one that asks for a payment method waits for its choice. */
export function verifyPromotionTrigger(conditions: ConditionList): PromotionTrigger {
  return listConditions(conditions).some(({ rule }) => rule === 'paymentmethod')
    ? PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
    : PROMOTION_TRIGGER_ON_GO_TO_PAYMENT
}

/** The trigger that ran when the sale went on from this status. */
export function currentPromotionTrigger(status: SaleStatus | null): PromotionTrigger {
  return status === STATUS_WAITING_PAYMENT_METHOD
    ? PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
    : PROMOTION_TRIGGER_ON_GO_TO_PAYMENT
}
