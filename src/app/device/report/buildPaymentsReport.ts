/*
 * Writes the payments of one day into the given ReportText, grouped under their documents, and
 * closes with totals by method. Documents are read first, because their ids select the payments.
 * Nothing is returned: the caller reads the result from the text it passed in.
 */
import { formatInstant } from '@/cashier/books/CashierSlip'
import { padDocumentNumber } from '@/device/printout/blocks'
import { groupBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { isActive } from '@/payment/records/documentKinds'
import { readDocuments, readPayments } from '@/payment/records/readDocumentRows'
import { sumAmounts } from '@/payment/records/sumAmounts'
import { namePayments, sumByMethodName } from './buildSalesSummary'
import type { ReportText } from './ReportText'
import { getPeriodOfDays } from './reportDays'

export interface PaymentsFilter {
  date: string
  /** Empty for every method. */
  idpaymentmethod: string[]
}

/** Every payment of a day under its document, then the total of each method. */
export async function buildPaymentsReport(
  text: ReportText,
  { date, idpaymentmethod: chosen }: PaymentsFilter,
): Promise<void> {
  const period = getPeriodOfDays(date)
  const documents = (await readDocuments(period)).filter(isActive)
  const ids = documents.map(document => document.iddocument)
  const paid = await readPayments(ids, period)
  // The choice of methods is applied once, before grouping and summing, so the details, the method
  // totals and the grand total rest on the same rows.
  const payments = await namePayments(paid.filter(row => !chosen.length || chosen.includes(row.idpaymentmethod)))
  const paymentsOf = groupBy(payments, payment => payment.iddocument)

  text.title('RELATÓRIO DE PAGAMENTOS').section('Pagamentos detalhados')
  for (const { iddocument, document_number, created } of documents) {
    const rows = paymentsOf.get(iddocument)
    // A document without a payment in the chosen methods is left out entirely, so no heading
    // stands without rows.
    if (!rows) continue
    text.sides(`Cupom: ${padDocumentNumber(document_number, 6)}`, formatInstant(created))
    for (const row of rows) text.sides(row.paymentmethod_name, formatMoney(row.total_payment))
    text.dashes()
  }
  text.title('Total por meio de pagamento').dashes()
  // The rows are summed by name, not by id, so methods that share a name share a line.
  for (const [name, total] of sumByMethodName(payments)) text.sides(name, formatMoney(total))
  text.blank().sides('TOTAL', formatMoney(sumAmounts(payments, payment => payment.total_payment)))
}
