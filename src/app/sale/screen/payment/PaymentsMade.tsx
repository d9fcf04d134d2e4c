import { Icon } from '@/core/kit/Icon'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_CANCELLING_PAYMENT } from '@/type/sale'

/** What was already paid; while a payment is to be cancelled, the one that is meant. */
export function PaymentsMade() {
  const dispatch = useAppDispatch()
  const payments = useAppState(state => state.SceneSale.paymentList)
  const isCancelling = useAppState(state => state.SceneSale.saleStatus === STATUS_CANCELLING_PAYMENT)
  const cancelledIndex = useAppState(state => state.SceneSale.selectedPaymentCancellationIndex)
  return (
    <section className="card">
      <h2 className="card-title">Pagamentos Realizados</h2>
      <ul className="made">
        {payments.map((payment, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the keys of the sale choose the payment
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: a payment is its place in the list
            key={index}
            className={isCancelling && index === cancelledIndex ? 'active' : ''}
            onPointerEnter={() =>
              isCancelling && dispatch(updateSaleReducer({ selectedPaymentCancellationIndex: index }))
            }
            onClick={() => isCancelling && dispatch(cancelPayment(index))}
          >
            <Icon name="check" />
            <span>{payment.name}</span>
            <span>{formatMoney(payment.received)}</span>
          </li>
        ))}
      </ul>
    </section>
  )
}
