import { useAppDispatch, useAppState } from '@/core/store'
import { currentPromotionTrigger } from '@/payment/promotion/promotionTrigger'
import { leavePromotionSummary } from '@/sale/engine/payment/leavePromotionSummary'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD, STATUS_SHOWING_PROMOTION_SUMARY } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** What the customer has just been given, on the way to the payment. */
export function PromotionSummaryDialog() {
  const dispatch = useAppDispatch()
  const trigger = useAppState(state => currentPromotionTrigger(state.SceneSale.lastSaleStatus))
  const isMethodChosen = trigger === PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
  const texts = useAppState(state => state.SceneSale.promotionSumary[trigger])
  const readCount = useAppState(state => (isMethodChosen ? state.SceneSale.promotionTextsRead : 0))
  return (
    <StatusDialog
      status={STATUS_SHOWING_PROMOTION_SUMARY}
      className={isMethodChosen ? undefined : 'besideMethods'}
      title="Promoções aplicadas na venda"
      confirmText="Ok"
      onConfirm={() => dispatch(leavePromotionSummary())}
    >
      <ul className="PromotionSummary">
        {texts?.slice(readCount).map((text, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a promotion given twice says the same twice
          <li key={index}>{text}</li>
        ))}
      </ul>
    </StatusDialog>
  )
}
