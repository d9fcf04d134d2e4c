import type { DocumentPaymentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

/** A stored payment as one of the sale on screen. */
export function restoreDocumentPayment(stored: DocumentPaymentRecord): SalePayment {
  return {
    ...stored,
    name: stored.paymentmethod_name,
    type: stored.paymentmethod_type ?? '',
    value: stored.total_payment,
    received: stored.total_received,
    change: stored.total_change,
    installments: stored.installments ?? 1,
  }
}
