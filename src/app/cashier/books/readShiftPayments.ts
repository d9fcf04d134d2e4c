import { db } from '@/helper/Database/database'
import { createdIn, findUnfinished, isNotGivenBack, readDocuments, widen } from '@/payment/records/readDocumentRows'
import {
  type CashierControlRecord,
  type DocumentPaymentRecord,
  type DocumentRecord,
  SYNCHRONIZATION_HELD,
} from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'

export interface ShiftFilter {
  /** Operations whose documents do not count. */
  without: readonly DocumentRecord['operation'][]
  /** Only the documents of the cashier's operator count. */
  ownOnly: boolean
}

/** The documents made during a shift, in any status; where each operator has a cashier of his own, by him. */
export async function readShiftDocuments(cashier: CashierControlRecord, ownOnly: boolean): Promise<DocumentRecord[]> {
  const documents = await readDocuments({ start: cashier.opened, end: cashier.closed })
  return documents.filter(
    ({ iddocument, iduser }) =>
      !cashier.earlierDocuments?.includes(iddocument) && (!ownOnly || iduser === cashier.iduser),
  )
}

/** The payments that make up the total of a cashier. */
export function readCountedPayments(
  cashier: CashierControlRecord,
  settings: StoredSettings['cashier'],
): Promise<DocumentPaymentRecord[]> {
  return readShiftPayments(cashier, {
    without: settings?.mergeSaleAndBudget ? [] : ['budget', 'sale-return'],
    ownOnly: settings?.enableOperatorChange === true,
  })
}

/**
 * The payments of the active documents of a shift. This runs after every sale, and a document carries its whole XML, which
 * the browser reads even for a key. So it goes by the payments' own times and asks only for the documents that do not count.
 */
export function readShiftPayments(
  cashier: CashierControlRecord,
  { without, ownOnly }: ShiftFilter,
): Promise<DocumentPaymentRecord[]> {
  const shift = { start: cashier.opened, end: cashier.closed }
  // A payment is stamped a little before or after its document. One found at the very edge of this margin may belong to a
  // document that lies as far again outside the shift, so those that do not count are looked for in twice the margin.
  const paymentTimes = widen(shift)
  const documentTimes = widen(paymentTimes)
  return db.transaction('r', db.document, db.documentpayment, async () => {
    const [payments, held, ...excluded] = await Promise.all([
      createdIn(db.documentpayment, paymentTimes).toArray(),
      db.document.where('synchronization').equals(SYNCHRONIZATION_HELD).toArray(),
      createdIn(db.document, { start: documentTimes.start, end: shift.start }).primaryKeys(),
      shift.end ? createdIn(db.document, { start: shift.end, end: documentTimes.end }).primaryKeys() : [],
      // Asking for "not active" would walk over every active document.
      db.document.where('status').equals('cancelled').primaryKeys(),
      ...without.map(operation => db.document.where('operation').equals(operation).primaryKeys()),
    ])
    const unfinished = findUnfinished(held).map(({ iddocument }) => iddocument)
    const excludedIds = new Set([cashier.earlierDocuments ?? [], unfinished, ...excluded].flat())
    const own = ownOnly && new Set((await readShiftDocuments(cashier, true)).map(({ iddocument }) => iddocument))
    return payments
      .filter(isNotGivenBack)
      .filter(({ iddocument }) => !excludedIds.has(iddocument) && (!own || own.has(iddocument)))
  })
}
