import { db } from '@/helper/Database/database'
import { type DocumentPaymentRecord, SYNCHRONIZATION_REFUSED, SYNCHRONIZATION_WAITING } from '@/type/database'

/**
 * What sales here took from vouchers and accounts and the Portal does not know of, be they on their way or refused: it would
 * give the same money again.
 */
export async function readUnsentPayments(
  isMeant: (payment: DocumentPaymentRecord) => boolean,
): Promise<DocumentPaymentRecord[]> {
  const unsent = db.document.where('synchronization').anyOf(SYNCHRONIZATION_WAITING, SYNCHRONIZATION_REFUSED)
  // A document with a reason was put aside for its fiscal data, after the Portal had stored it.
  const sales = await unsent.filter(row => row.status === 'active' && !row.rejection_reason).primaryKeys()
  const payments = db.documentpayment.where('iddocument').anyOf(sales)
  return payments.filter(payment => payment.tef_reversal !== 'done' && isMeant(payment)).toArray()
}
