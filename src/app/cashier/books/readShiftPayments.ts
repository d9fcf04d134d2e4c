import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import {
  type CashierControlRecord,
  type DocumentPaymentRecord,
  type DocumentRecord,
  SYNCHRONIZATION_HELD,
} from '@/type/database'
import { createdIn, widen } from './readDocumentRows'

export interface ShiftFilter {
  /** Operations whose documents do not count. */
  without: readonly DocumentRecord['operation'][]
  /** Only the documents of the cashier's operator count. */
  ownOnly: boolean
}

/**
 * What a power cut left of a sale that was not numbered yet, its services included. The sale is still open: it counts in
 * the shift that finishes it.
 */
async function listUnfinishedDocuments(): Promise<string[]> {
  const held = await db.document.where('synchronization').equals(SYNCHRONIZATION_HELD).toArray()
  const unnumbered = held.filter((document): boolean => !isDocumentRegistered(document))
  const groups = new Set(unnumbered.flatMap(({ document_group }) => document_group || []))
  const withServices = held.filter(row => unnumbered.includes(row) || groups.has(row.document_group ?? ''))
  return withServices.map(({ iddocument }) => iddocument)
}

/** The documents made during a shift, in any status. */
export async function readShiftDocuments(cashier: CashierControlRecord, ownOnly: boolean): Promise<DocumentRecord[]> {
  const documents = await createdIn(db.document, { start: cashier.opened, end: cashier.closed }).toArray()
  const notCounted = new Set([...(cashier.earlierDocuments ?? []), ...(await listUnfinishedDocuments())])
  return documents.filter(
    ({ iddocument, iduser }) => !notCounted.has(iddocument) && (!ownOnly || iduser === cashier.iduser),
  )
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
  const paid = widen(shift)
  const made = widen(paid)
  return db.transaction('r', db.document, db.documentpayment, async () => {
    const [payments, ...notCounted] = await Promise.all([
      createdIn(db.documentpayment, paid).toArray(),
      createdIn(db.document, { start: made.start, end: shift.start }).primaryKeys(),
      shift.end ? createdIn(db.document, { start: shift.end, end: made.end }).primaryKeys() : [],
      // Asking for "not active" would walk over every active document.
      db.document.where('status').equals('cancelled').primaryKeys(),
      listUnfinishedDocuments(),
      ...without.map(operation => db.document.where('operation').equals(operation).primaryKeys()),
    ])
    const skipped = new Set([cashier.earlierDocuments ?? [], ...notCounted].flat())
    const own = ownOnly ? new Set((await readShiftDocuments(cashier, true)).map(row => row.iddocument)) : null
    return payments.filter(({ iddocument }) => !skipped.has(iddocument) && (!own || own.has(iddocument)))
  })
}
