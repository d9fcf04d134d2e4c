import { sumBy } from '@/helper/Function/lists'
import { toCents } from '@/sale/totals/splitCents'
import { isTefPayment } from '@/tef/tefPayments'
import type { PaymentMethodRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE_RETURN } from '@/type/sale'
import { isExchangeCreditPayment } from './splitPaymentsByKind'

/** Whether the shop hands money back from this payment. A card is charged anew instead, and so is what earned a discount. */
export function givesChange(payment: SalePayment, method: PaymentMethodRecord | undefined): boolean {
  const isFixed = isTefPayment(payment) || isExchangeCreditPayment(payment) || Boolean(payment.paymentmethod_discount)
  return Boolean(Number(method?.allowchange)) && !isFixed
}

/**
 * What was charged beyond the total and can't go back as change, with the payment to cancel: a discount or a member's price may
 * come after the card. Null when there is nothing of the kind.
 */
export function findOvercharge(
  { operation, paymentList, totalFinal }: Pick<SceneSaleState, 'operation' | 'paymentList' | 'totalFinal'>,
  methods: readonly (PaymentMethodRecord | undefined)[],
): { cents: number; payment: SalePayment } | null {
  if (operation === OPERATION_SALE_RETURN) return null
  const methodOf = new Map(methods.map(method => [method?.idpaymentmethod, method]))
  const fixed = paymentList.filter(payment => !givesChange(payment, methodOf.get(payment.idpaymentmethod)))
  const cents = sumBy(fixed, payment => toCents(payment.value)) - toCents(totalFinal)
  const payment = fixed.at(-1)
  return payment && cents > 0 ? { cents, payment } : null
}
