/*
 * Sorts stored documents into goods and services and adds up what was paid and how many items were
 * sold. The functions work only on the lists they are given, joining payments and lines to
 * documents by iddocument. Money is added in whole cents and turned back into reais at the end.
 */
import { groupBy, sumBy } from '@/helper/Function/lists'
import { toCents } from '@/sale/totals/splitCents'
import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord } from '@/type/database'
import { sumAmounts } from './sumAmounts'

export const isActive = (document: DocumentRecord) => document.status === 'active'

/** The service half of a sale is no sale of its own. */
export function isPrimaryDocument({ operation, document_group }: DocumentRecord): boolean {
  // A service document without a group stands alone and does count.
  return operation !== 'service' || !document_group
}

/**
 * Status is not looked at, so cancelled documents count unless the caller leaves them out.
 */
export function countPrimaryDocuments(documents: DocumentRecord[]): number {
  return documents.filter(isPrimaryDocument).length
}

export function hasServiceSale(documents: DocumentRecord[], lines: DocumentProductRecord[]): boolean {
  const active = documents.filter(isActive)
  // A service line counts only when its document is active.
  const ids = new Set(active.map(document => document.iddocument))
  return (
    active.some(document => document.operation === 'service') ||
    lines.some(line => line.item_kind === 'service' && ids.has(line.iddocument))
  )
}

/** What was paid for goods and for services, in reais. */
export function splitDocumentTotalsByKind(
  documents: DocumentRecord[],
  payments: DocumentPaymentRecord[],
  lines: DocumentProductRecord[],
): { products: number; services: number; total: number } {
  const paymentsOf = groupBy(payments, payment => payment.iddocument)
  const linesOf = groupBy(lines, line => line.iddocument)
  let products = 0
  let services = 0
  for (const { iddocument, operation, status } of documents) {
    if (status !== 'active') continue
    const paid = sumBy(paymentsOf.get(iddocument) ?? [], payment => toCents(payment.total_payment))
    if (operation === 'sale') products += paid
    if (operation === 'service') services += paid
    // Only a budget is divided by its lines; sales and services go whole to their own side.
    if (operation !== 'budget') continue
    const ownLines = linesOf.get(iddocument) ?? []
    const sum = (rows: DocumentProductRecord[]) => sumBy(rows, row => toCents(row.total_item))
    const all = sum(ownLines)
    const ofServices = sum(ownLines.filter(line => line.item_kind === 'service'))
    // The payment is shared in proportion to the lines: 100.00 paid on lines of 200.00, of which
    // 50.00 are services, gives 10000 * 5000 / 20000 = 2500 cents. Without a positive line total
    // everything goes to products.
    const share = all > 0 && ofServices > 0 ? Math.round((paid * ofServices) / all) : 0
    services += share
    // Products take the remainder, so rounding neither loses nor adds a cent.
    products += paid - share
  }
  return { products: products / 100, services: services / 100, total: (products + services) / 100 }
}

/** The items of the documents; one that does not tell its quantity counts that of its lines. */
export function sumQuantities(documents: DocumentRecord[], lines: DocumentProductRecord[]): number {
  // A quantity of 0 is treated like a missing one.
  const lacking = new Set(documents.filter(row => !row.total_quantity).map(row => row.iddocument))
  const linesOf = groupBy(
    lines.filter(line => lacking.has(line.iddocument)),
    line => line.iddocument,
  )
  const countLines = (iddocument: string) => sumAmounts(linesOf.get(iddocument) ?? [], line => line.quantity, 3)
  return sumAmounts(documents, row => row.total_quantity || countLines(row.iddocument), 3)
}
