import { db } from '@/helper/Database/database'
import { type DocumentPaymentRecord, SYNCHRONIZATION_WAITING } from '@/type/database'

/** What sales here took from vouchers and accounts and the Portal has yet to hear of: it would give the same money again. */
export async function readUnsentPayments(
  isMeant: (payment: DocumentPaymentRecord) => boolean,
): Promise<DocumentPaymentRecord[]> {
  const unsent = db.document.where('synchronization').equals(SYNCHRONIZATION_WAITING)
  const sales = await unsent.filter(({ status }) => status === 'active').primaryKeys()
  return db.documentpayment.where('iddocument').anyOf(sales).filter(isMeant).toArray()
}
