import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord } from '../../src/app/type/database'
import type { Terminal } from '../../test/terminal'

/** A document with its lines and payments, as the Portal holds it. */
export type WholeDocument = DocumentRecord & {
  documentproduct: DocumentProductRecord[]
  documentpayment: DocumentPaymentRecord[]
}

/** The documents on the terminal's disk. */
export async function readBooks(terminal: Terminal): Promise<WholeDocument[]> {
  const lines = await terminal.rows<DocumentProductRecord>('documentproduct')
  const payments = await terminal.rows<DocumentPaymentRecord>('documentpayment')
  return (await terminal.rows<DocumentRecord>('document')).map(document => ({
    ...document,
    documentproduct: lines.filter(({ iddocument }) => iddocument === document.iddocument),
    documentpayment: payments.filter(({ iddocument }) => iddocument === document.iddocument),
  }))
}

export function sumCents<Row>(rows: readonly Row[], field: keyof Row): number {
  return rows.reduce((total, row) => total + Math.round(Number(row[field] ?? 0) * 100), 0)
}
