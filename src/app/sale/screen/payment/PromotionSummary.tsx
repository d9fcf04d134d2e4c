import { useAppState } from '@/core/store'
import { PROMOTION_TRIGGER_ON_GO_TO_PAYMENT, PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD } from '@/type/sale'

/** What the customer is given, in view while he pays. It asks for no key: not every sale has promotions. */
export function PromotionSummary() {
  const summary = useAppState(state => state.SceneSale.promotionSumary)
  const texts = [...summary[PROMOTION_TRIGGER_ON_GO_TO_PAYMENT], ...summary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]]
  if (texts.length === 0) return null
  return (
    <section className="PromotionSummary">
      <h3>Promoções aplicadas na venda</h3>
      <ul>
        {texts.map((text, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a promotion given twice says the same twice
          <li key={index}>{text}</li>
        ))}
      </ul>
    </section>
  )
}
