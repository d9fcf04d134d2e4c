import { groupBy, uniqueValues } from '@/helper/Function/lists'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { DocumentPaymentRecord } from '@/type/database'

/** Goods and services of one sale have a document each, but the customer paid once, and has one slip. */
export function joinDividedPayments(payments: DocumentPaymentRecord[]): DocumentPaymentRecord[] {
  const keyOf = ({ split_reference, card_nsu, iddocumentpayment }: DocumentPaymentRecord) =>
    split_reference ? `${split_reference} ${card_nsu}` : iddocumentpayment
  return [...groupBy(payments, keyOf).values()].flatMap(parts => {
    // A comanda's parts of two payments have its name too, and lie in one document.
    const isDivided = uniqueValues(parts.map(part => part.iddocument)).length === parts.length
    return isDivided ? { ...parts[0], total_payment: sumAmounts(parts, part => part.total_payment) } : parts
  })
}
