/*
 * Writes a sales summary into a ReportText that the caller supplies and afterwards turns into a
 * string. The documents are read and filtered first, and their ids then fetch the payments and
 * product rows, so the totals, the split by method and the split by seller rest on the same set of
 * documents. Nothing is returned: the order of the calls on the text is the order of the lines in
 * the report. Payments have to pass through namePayments before sumByMethodName, because the
 * grouping goes by name and not by id.
 */
import { NO_PAYMENT_METHOD } from '@/cashier/books/cashierReportData'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateIsoToBr, dateLibrary } from '@/helper/Function/dates'
import { getSellerDisplayName } from '@/helper/Function/findUsers'
import { groupBy } from '@/helper/Function/lists'
import {
  countPrimaryDocuments,
  hasServiceSale,
  isActive,
  splitDocumentTotalsByKind,
  sumQuantities,
} from '@/payment/records/documentKinds'
import { readDocumentRows, readDocuments, readPayments } from '@/payment/records/readDocumentRows'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord } from '@/type/database'
import type { ReportText } from './ReportText'
import { getPeriodOfDays } from './reportDays'

export interface SalesSummaryFilter {
  date1: string
  date2: string
  /** Null for every operator. */
  iduser: string | null
}

/**
 * Budgets count as sold whatever the cashier settings say. A return is not listed, so it neither
 * lowers the totals nor counts as a document.
 */
const SOLD_OPERATIONS = ['sale', 'budget', 'service']

/** What was sold over a range of days, how it was paid and, where the store asks, by whom. */
export async function buildSalesSummary(
  text: ReportText,
  filter: SalesSummaryFilter,
  listsSellers: boolean,
): Promise<void> {
  const { date1, date2, iduser } = filter
  const period = getPeriodOfDays(date1, date2)
  // An empty iduser lets every operator through, just as null does.
  const documents = (await readDocuments(period)).filter(
    document =>
      isActive(document) && SOLD_OPERATIONS.includes(document.operation) && (!iduser || document.iduser === iduser),
  )
  const ids = documents.map(document => document.iddocument)
  // Both reads need the ids, so they wait for the documents, but not for each other.
  const [payments, lines] = await Promise.all([
    readPayments(ids, period),
    readDocumentRows(db.documentproduct, ids, period),
  ])

  const now = dateLibrary(trustedNow())
  text
    .title('RESUMO DIARIO')
    .sides(`Data: ${now.format('DD/MM/YYYY')}`, `Hora: ${now.format('HH:mm:ss')}`)
    .dashes()
  if (date1 === date2) text.sides('Data de referência:', dateIsoToBr(date1))
  else text.sides('Período:', `${dateIsoToBr(date1)} a ${dateIsoToBr(date2)}`)
  // An operator who is not in the user table leaves the label with an empty name instead of
  // failing the report.
  if (iduser) text.sides('Operador:', (await db.user.get(iduser))?.name ?? '')
  addTotals(text, documents, payments, lines)

  text.section('FORMAS DE PAGAMENTO')
  for (const [name, total] of sumByMethodName(await namePayments(payments))) text.amount(`${name}:`, total)
  if (listsSellers) await addSellers(text, documents)
}

function addTotals(
  text: ReportText,
  documents: DocumentRecord[],
  payments: DocumentPaymentRecord[],
  lines: DocumentProductRecord[],
): void {
  const sum = (field: keyof DocumentRecord) => sumAmounts(documents, document => document[field])
  const total = sum('total_document')
  text
    .section('RESUMO DAS VENDAS')
    .amount('Subtotal:', sum('total_gross'))
    .amount('Promoções:', sum('total_promotion'))
    .amount('Descontos:', sum('total_discount'))
    .amount('Acrescimos:', sum('total_surcharge'))
    .amount('Total:', total)
  // Without a service among the sales the split would only repeat the total, so its three lines
  // are left out.
  if (hasServiceSale(documents, lines)) {
    const kinds = splitDocumentTotalsByKind(documents, payments, lines)
    text.amount('Produtos:', kinds.products).amount('Serviços:', kinds.services).amount('Total recebido:', kinds.total)
  }
  // Three counted documents with a total of 90 give an average of 30. With none the average is
  // written as 0, since 0 / 0 would be NaN.
  const count = countPrimaryDocuments(documents)
  text
    .dashes()
    .amount('Qtde de vendas:', count, 0)
    .amount('Qtde de itens:', sumQuantities(documents, lines), 0)
    .amount('Ticket médio:', count ? total / count : 0)
}

async function addSellers(text: ReportText, documents: DocumentRecord[]): Promise<void> {
  text.section('VENDAS POR VENDEDOR')
  for (const [iduser, sold] of groupBy(documents, document => document.iduserseller)) {
    // Documents without a seller get no line, so the sellers together can come to less than the
    // total above.
    if (!iduser) continue
    // The first name found on the seller's own documents goes along with the id.
    const name = await getSellerDisplayName(sold.find(document => document.userseller_name)?.userseller_name, iduser)
    text.amount(
      `${name}:`,
      sumAmounts(sold, document => document.total_document),
    )
  }
}

/** A payment that does not name its method takes the name that the method has now. */
export async function namePayments(payments: DocumentPaymentRecord[]): Promise<DocumentPaymentRecord[]> {
  // The table is read once into a map, so there is no query for each payment.
  const names = new Map((await db.paymentmethod.toArray()).map(method => [method.idpaymentmethod, method.name]))
  // Unnamed payments are copied, so the records passed in stay unchanged. An empty name is
  // replaced like a missing one, and an id unknown to the table gets the text for no method.
  return payments.map(payment =>
    payment.paymentmethod_name
      ? payment
      : { ...payment, paymentmethod_name: names.get(payment.idpaymentmethod) || NO_PAYMENT_METHOD },
  )
}

/** In the order in which the methods first appear. */
export function sumByMethodName(payments: DocumentPaymentRecord[]): [name: string, total: number][] {
  // Two methods with different ids but the same name end up in one line.
  const groups = groupBy(payments, payment => payment.paymentmethod_name)
  return Array.from(groups, ([name, rows]) => [name, sumAmounts(rows, row => row.total_payment)])
}
