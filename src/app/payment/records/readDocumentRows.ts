import type { Table } from 'dexie'
import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { type DocumentPaymentRecord, type DocumentRecord, SYNCHRONIZATION_HELD } from '@/type/database'

/** From `start` up to, but without, `end`; an open cashier has no end. */
export interface Period {
  start: Date
  end?: Date | null
}

/** Lines and payments are stamped moments after their document; the clock may have been corrected in between. */
const MARGIN_MS = 10 * 60_000

/** The period in which the lines and payments of this period's documents were stamped. */
export function widen({ start, end }: Period): Period {
  return { start: new Date(Number(start) - MARGIN_MS), end: end && new Date(Number(end) + MARGIN_MS) }
}

/** The records of a table that were created in a period, oldest first. */
export function createdIn<Row>(table: Table<Row, string>, { start, end }: Period) {
  const created = table.where('created')
  return end ? created.between(start, end, true, false) : created.aboveOrEqual(start)
}

/**
 * What a power cut left of a sale that had no number yet, its services included. That sale is still open, and counts when
 * it is finished.
 */
export function findUnfinished(documents: readonly DocumentRecord[]): DocumentRecord[] {
  const unnumbered = documents.filter(
    (document): boolean => document.synchronization === SYNCHRONIZATION_HELD && !isDocumentRegistered(document),
  )
  const groups = new Set(unnumbered.flatMap(({ document_group }) => document_group || []))
  return documents.filter(document => unnumbered.includes(document) || groups.has(document.document_group ?? ''))
}

/** A customer gets a payment of his budget back while it is billed; if the sale is then given up, the budget stays. */
export const isNotGivenBack = ({ tef_reversal }: DocumentPaymentRecord) => tef_reversal !== 'done'

/** The payments of these documents, all of one period, without those that customers had back. */
export async function readPayments(documentIds: readonly string[], period: Period): Promise<DocumentPaymentRecord[]> {
  return (await readDocumentRows(db.documentpayment, documentIds, period)).filter(isNotGivenBack)
}

/** The documents made in a period, in any status, oldest first. */
export async function readDocuments(period: Period): Promise<DocumentRecord[]> {
  const documents = await createdIn(db.document, period).toArray()
  const unfinished = new Set(findUnfinished(documents))
  return documents.filter(document => !unfinished.has(document))
}

/**
 * The lines or payments of documents of one period. One range of `created` is read many times faster than thousands of
 * single keys; only documents that have no row in that range are looked up by key.
 */
export async function readDocumentRows<Row extends { iddocument: string }>(
  table: Table<Row, string>,
  documentIds: readonly string[],
  period: Period,
): Promise<Row[]> {
  if (!documentIds.length) return []
  const wanted = new Set(documentIds)
  const rows = (await createdIn(table, widen(period)).toArray()).filter(row => wanted.has(row.iddocument))
  for (const row of rows) wanted.delete(row.iddocument)
  if (!wanted.size) return rows
  const others = await table
    .where('iddocument')
    .anyOf([...wanted])
    .toArray()
  return rows.concat(others)
}
