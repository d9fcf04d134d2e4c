import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { toCents } from '@/sale/totals/splitCents'
import type { DocumentWithRows } from './splitByKind'

/** The last look at a document's rows, whatever road led here; throws in words, and the Portal hears of it. */
export function checkDocumentAddsUp(rows: DocumentWithRows): void {
  const fault = findFault(rows)
  if (!fault) return
  reportError('high', 'terminal-sale', `Documento ${rows.document.iddocument} não gravado. ${fault}`)
  throw new Error(`A venda não foi gravada. ${fault}`)
}

function findFault({ document, lines, payments }: DocumentWithRows): string | null {
  const total = toCents(document.total_document)
  const but = (cents: number) => `${formatMoney(cents / 100)}, mas o total é ${formatMoney(document.total_document)}`
  const sum = sumBy(lines, line => toCents(line.total_item))
  if (sum !== total) return `Os itens somam ${but(sum)}. Volte aos itens e confira.`
  // Rightly unpaid: goods that come back, whose money leaves as a voucher or a refund, and a budget without payments.
  if (document.operation === 'sale-return' || (document.operation === 'budget' && payments.length === 0)) return null

  const paid = sumBy(payments, payment => toCents(payment.total_payment))
  const kept = sumBy(payments, payment => toCents(payment.total_received) - toCents(payment.total_change))
  const wrong = [paid, kept].find(cents => cents !== total)
  return wrong === undefined
    ? null
    : `Os pagamentos, sem o troco, somam ${but(wrong)}. Cancele os pagamentos e cobre de novo.`
}
