/*
 * Builds the closing lines of a service receipt, which sum up the whole sale. If a companion
 * document with the products is found, its total and payments are joined with those of the service
 * document; otherwise the service total stands alone.
 */
import { roundDecimals } from '@/helper/Function/numbers'
import { findHeldServiceCompanion } from '@/payment/records/releaseHeldServiceReceipts'
import { spread } from './blocks'
import { type DocumentContext, getPaperName, getPrintedNumber, loadPayments, money } from './documentContext'

/** A service receipt is no fiscal document: it tells where the rest of the same sale stands. */
export async function buildServicesSummary({
  builder,
  columns,
  document,
  payments,
}: DocumentContext): Promise<string[]> {
  // Other operations get an empty list, so the caller can spread the result without asking first.
  if (document.operation !== 'service') return []
  const row = (label: string, value: number) => builder.text(spread(label, money(value), columns, 2))
  const heading = [builder.line(), builder.centered('RESUMO DA VENDA', true)]
  const productDocument = await findHeldServiceCompanion(document)
  if (!productDocument) {
    return [
      ...heading,
      row('Total de serviços', document.total_document),
      builder.centered('Este comprovante não substitui'),
      builder.centered('documento fiscal.'),
    ]
  }
  const productPayments = await loadPayments(productDocument.iddocument)
  // Payments of both documents are merged by method name: 30,00 and 20,00 in the same method
  // become one row of 50,00. The map keeps insertion order, so the methods of the products come
  // first.
  const paid = new Map<string, number>()
  for (const { paymentmethod_name: name, total_payment } of [...productPayments, ...payments]) {
    // Rounding at every step keeps binary fractions from piling up: 0.1 + 0.2 is stored as 0.3.
    paid.set(name, roundDecimals((paid.get(name) ?? 0) + total_payment, 2))
  }
  return [
    ...heading,
    row(
      `Produtos (${getPaperName(productDocument)} ${getPrintedNumber(productDocument)})`,
      productDocument.total_document,
    ),
    row('Serviços (este comprovante)', document.total_document),
    row('TOTAL PAGO', productDocument.total_document + document.total_document),
    builder.text('Pago em:'),
    ...Array.from(paid, ([name, total]) => row(name, total)),
    builder.centered('Este comprovante não substitui'),
    builder.centered('o documento fiscal.'),
  ]
}
