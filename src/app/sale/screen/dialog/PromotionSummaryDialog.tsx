import { useAppDispatch, useAppState } from '@/core/store'
import { currentPromotionTrigger } from '@/payment/promotion/promotionTrigger'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  STATUS_SHOWING_PROMOTION_SUMARY,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PAYMENT_VALUE,
} from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** What the customer has just been given: on the way to the payment, or by the way to pay that was chosen. */
export function PromotionSummaryDialog() {
  const dispatch = useAppDispatch()
  const trigger = useAppState(state => currentPromotionTrigger(state.SceneSale.lastSaleStatus))
  const texts = useAppState(state => state.SceneSale.promotionSumary[trigger])
  const isMethodChosen = trigger === PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
  const saleStatus = isMethodChosen ? STATUS_WAITING_PAYMENT_VALUE : STATUS_WAITING_PAYMENT_METHOD
  return (
    <StatusDialog
      status={STATUS_SHOWING_PROMOTION_SUMARY}
      title="Promoções aplicadas na venda"
      confirmText="Ok"
      onConfirm={() => dispatch(updateSaleReducer({ saleStatus }))}
    >
      <ul className="PromotionSummary">
        {texts.map((text, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a promotion given twice says the same twice
          <li key={index}>{text}</li>
        ))}
      </ul>
    </StatusDialog>
  )
}
