import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { toCents } from '@/sale/totals/splitCents'
import { isTefReversed } from '@/tef/tefPayments'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { OPERATION_BUDGET, OPERATION_SALE_RETURN, type SaleOperation } from '@/type/sale'
import type { DocumentWithRows } from './splitByKind'

/** Discounts lie on the lines with four decimals, and the total is rounded once. */
const ROUNDING = 0.0051

interface DocumentToStore {
  operation: SaleOperation
  document: Pick<DocumentRecord, 'iddocument' | 'total_document'>
  lines: readonly DocumentProductRecord[]
  payments: readonly SalePayment[]
}

/** The last look before a document is stored, whatever road led here; throws in words, and the Portal hears of it. */
export function checkDocumentAddsUp(toStore: DocumentToStore): void {
  refuse(toStore.document, findLinesFault(toStore) ?? findPaymentsFault(toStore))
}

/** The same for the goods and for the services of a divided sale, whose rows hold whole cents. */
export function checkHalfAddsUp({ document, lines, payments }: DocumentWithRows): void {
  const sums = [
    sumBy(lines, line => toCents(line.total_item)),
    sumBy(payments, payment => toCents(payment.total_payment)),
    sumBy(payments, payment => toCents(payment.total_received) - toCents(payment.total_change)),
  ]
  const addsUp = sums.every(cents => cents === toCents(document.total_document))
  refuse(document, addsUp ? null : 'A divisão entre produtos e serviços não fecha com o total.')
}

function refuse({ iddocument }: DocumentToStore['document'], fault: string | null): void {
  if (!fault) return
  reportError('high', 'terminal-sale', `Documento ${iddocument} não gravado. ${fault}`)
  throw new Error(`A venda não foi gravada. ${fault}`)
}

function findLinesFault({ document: { total_document: total }, lines }: DocumentToStore): string | null {
  const sum = sumBy(
    lines,
    line => line.total_gross - (line.total_discount ?? 0) - (line.total_promotion ?? 0) + (line.total_surcharge ?? 0),
  )
  if (Math.abs(sum - total) <= ROUNDING) return null
  return `Os itens somam ${formatMoney(sum)}, mas o total é ${formatMoney(total)}. Volte aos itens e confira.`
}

function findPaymentsFault({ operation, document, payments }: DocumentToStore): string | null {
  const reversed = payments.find(isTefReversed)
  if (reversed) return `O pagamento em ${reversed.name} já foi estornado. Cancele-o e cobre de novo.`
  // Rightly unpaid: goods that come back, whose money leaves as a voucher or a refund, and a budget without payments.
  if (operation === OPERATION_SALE_RETURN || (operation === OPERATION_BUDGET && payments.length === 0)) return null

  const paid = sumBy(payments, ({ value }) => toCents(value))
  const kept = sumBy(payments, ({ received, change }) => toCents(received) - toCents(change))
  const wrong = [paid, kept].find(cents => cents !== toCents(document.total_document))
  if (wrong === undefined) return null
  return `Os pagamentos, sem o troco, somam ${formatMoney(wrong / 100)}, mas o total é ${formatMoney(document.total_document)}. Cancele os pagamentos e cobre de novo.`
}
