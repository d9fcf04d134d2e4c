/*
 * Maps one payment of the sale to the row stored with its document, under a new id on each call.
 */
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { copyCharge } from '@/type/CardCharge'
import type { DocumentPaymentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

/** A payment of the sale as it is stored with its document. */
export function buildDocumentPayment(
  payment: SalePayment,
  iddocument: string,
  extra: Partial<DocumentPaymentRecord> = {},
): DocumentPaymentRecord {
  // The order of the spreads matters: the charge fields come before the named ones, the split
  // fields replace those, and extra wins over everything. For a split charge the transaction total
  // is this payment's value, so 40 out of a charge of 100 is stored as 40. The voucher flag is
  // stored as 1 or 0.
  return {
    iddocumentpayment: crypto.randomUUID(),
    created: trustedNow(),
    iddocument,
    idpaymentmethod: payment.idpaymentmethod,
    paymentmethod_name: payment.name,
    paymentmethod_type: payment.type,
    total_payment: payment.value,
    total_received: payment.received,
    total_change: payment.change,
    ...copyCharge(payment),
    acquirer: payment.acquirer,
    installments: payment.installments,
    idcustomer: payment.idcustomer,
    customer_cpf_cnpj: payment.customer_cpf_cnpj,
    customer_name: payment.customer_name,
    customer_reference: payment.customer_reference,
    customer_enterprise: payment.customer_enterprise,
    covenant_balance: payment.covenant_balance,
    covenant_limit: payment.covenant_limit,
    iddocumentreturn: payment.iddocumentreturn,
    exchange_voucher_closed: payment.exchange_voucher_closed ? 1 : 0,
    id_customer_order: payment.id_customer_order,
    // The rest of its charge pays another sale: cancelled with this one, only this part goes back.
    ...(payment.split_reference && {
      split_reference: payment.split_reference,
      total_transaction: payment.value,
    }),
    ...extra,
  }
}
