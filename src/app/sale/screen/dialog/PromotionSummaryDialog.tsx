import { useAppDispatch, useAppState } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  STATUS_SHOWING_PROMOTION_SUMARY,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PAYMENT_VALUE,
} from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** What the customer has just been given, on the way to the payment. */
export function PromotionSummaryDialog() {
  const dispatch = useAppDispatch()
  const isMethodChosen = useAppState(state => state.SceneSale.lastSaleStatus === STATUS_WAITING_PAYMENT_METHOD)
  const texts = useAppState(
    ({ SceneSale }) =>
      SceneSale.promotionSumary[
        isMethodChosen ? PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD : PROMOTION_TRIGGER_ON_GO_TO_PAYMENT
      ],
  )
  const saleStatus = isMethodChosen ? STATUS_WAITING_PAYMENT_VALUE : STATUS_WAITING_PAYMENT_METHOD
  return (
    <StatusDialog
      status={STATUS_SHOWING_PROMOTION_SUMARY}
      title="Promoções aplicadas na venda"
      confirmText="Ok"
      onConfirm={() => dispatch(updateSaleReducer({ saleStatus }))}
    >
      <ul className="PromotionSummary">
        {texts?.map(text => (
          <li key={text}>{text}</li>
        ))}
      </ul>
    </StatusDialog>
  )
}
