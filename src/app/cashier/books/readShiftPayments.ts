import { db } from '@/helper/Database/database'
import type { CashierControlRecord, DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import { createdIn, readDocumentRows } from './readDocumentRows'

export interface ShiftFilter {
  /** Operations whose documents do not count. */
  without: readonly DocumentRecord['operation'][]
  /** Only the documents of the cashier's operator count. */
  ownOnly: boolean
}

/** The documents made during a shift, in any status. */
export async function readShiftDocuments(cashier: CashierControlRecord, ownOnly: boolean): Promise<DocumentRecord[]> {
  const earlier = new Set(cashier.earlierDocuments)
  const documents = await createdIn(db.document, { start: cashier.opened, end: cashier.closed }).toArray()
  return documents.filter(
    ({ iddocument, iduser }) => !earlier.has(iddocument) && (!ownOnly || iduser === cashier.iduser),
  )
}

/**
 * The payments of the active documents of a shift. This runs after every sale, and a document carries its whole XML: it
 * reads the keys of the indexes, and the documents themselves only to tell the operators apart.
 */
export function readShiftPayments(
  cashier: CashierControlRecord,
  { without, ownOnly }: ShiftFilter,
): Promise<DocumentPaymentRecord[]> {
  const period = { start: cashier.opened, end: cashier.closed }
  return db.transaction('r', db.document, db.documentpayment, async () => {
    const [inShift, ...notCounted] = await Promise.all([
      ownOnly
        ? readShiftDocuments(cashier, true).then(documents => documents.map(document => document.iddocument))
        : createdIn(db.document, period).primaryKeys(),
      // Asking for "not active" would walk over every active document.
      db.document.where('status').equals('cancelled').primaryKeys(),
      ...without.map(operation => db.document.where('operation').equals(operation).primaryKeys()),
    ])
    const skipped = new Set([cashier.earlierDocuments ?? [], ...notCounted].flat())
    const counted = inShift.filter(iddocument => !skipped.has(iddocument))
    return await readDocumentRows(db.documentpayment, counted, period)
  })
}
