import { db } from '@/helper/Database/database'
import { SYNCHRONIZATION_HELD, SYNCHRONIZATION_REFUSED, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SceneSaleState } from '@/type/SceneSale'

export type UncountedPayment = Pick<
  SalePayment,
  'type' | 'value' | 'customer_cpf_cnpj' | 'iddocumentreturn' | 'exchange_voucher_closed' | 'id_customer_order'
>

/**
 * What vouchers, accounts and deposits have paid here, in sales that the Portal has not taken and on comandas: it would give
 * the same money again. The sale on screen does not count, nor an interrupted try of it.
 */
export async function readUncountedPayments(
  { preSaleListForPayment: bill, budgetOringinId, saleAttemptId }: SceneSaleState,
  isMeant: (payment: UncountedPayment) => boolean,
): Promise<UncountedPayment[]> {
  const sales = await db.document
    .where('synchronization')
    .anyOf(SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING, SYNCHRONIZATION_REFUSED)
    // A document with a reason was put aside for its fiscal data, after the Portal had stored it.
    .filter(document => document.status === 'active' && !document.rejection_reason)
    .filter(({ iddocument }) => iddocument !== budgetOringinId)
    .filter(({ sale_attempt_id }) => !saleAttemptId || sale_attempt_id !== saleAttemptId)
    .primaryKeys()
  const inSales = await db.documentpayment.where('iddocument').anyOf(sales).toArray()
  const preSales = await db.presale.filter(({ consumedByDocument }) => !consumedByDocument).toArray()
  const others = preSales.filter(({ idpresale }) => !bill.some(known => known.idpresale === idpresale))
  return [
    ...inSales
      .filter(({ tef_reversal }) => tef_reversal !== 'done')
      .map(payment => ({ ...payment, type: payment.paymentmethod_type ?? '', value: payment.total_payment })),
    ...others.flatMap(({ paymentList }) => paymentList ?? []),
  ].filter(isMeant)
}
