import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'

/** By these the Portal settles the customer order whose deposit paid, and learns what went back in cash. */
export function buildDocumentCustomerOrderFields({
  paymentList,
  customerOrderRefundList,
}: Pick<SceneSaleState, 'paymentList' | 'customerOrderRefundList'>): Partial<DocumentRecord> {
  const payment = paymentList.find(({ id_customer_order }) => id_customer_order)
  if (!payment) return {}
  const refund = customerOrderRefundList.find(({ idcustomerorder }) => idcustomerorder === payment.id_customer_order)
  return {
    id_customer_order: payment.id_customer_order,
    customer_order_code: payment.customer_order_code ?? null,
    ...(refund && { customer_order_refund: refund.amount, customer_order_refund_reference: refund.reference }),
  }
}
