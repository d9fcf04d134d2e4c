import type {
  CashierControlMovementRecord,
  DocumentPaymentRecord,
  DocumentProductRecord,
  DocumentRecord,
} from '../../src/app/type/database'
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

/** In cents. The audit of a deleted income does not tell whether it was a deposit, or a customer's bill. */
export async function sumDeletedIncomes(terminal: Terminal): Promise<number> {
  const audits = await terminal.rows<{ actiontype: string; details: string }>('suspiciousaction')
  const deletions = audits.filter(({ actiontype }) => actiontype === 'cashier-movement-delete')
  const movements: CashierControlMovementRecord[] = deletions.map(({ details }) => JSON.parse(details))
  const incomes = movements.filter(({ operation }) => operation === 'income')
  return sumCents(incomes, 'amount')
}
