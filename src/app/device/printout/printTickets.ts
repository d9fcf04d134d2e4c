/** The two small papers after a sale: one to exchange the goods without their price, one to collect them. */

import type { AppThunk } from '@/core/store'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { printContent } from '@/device/print/printContent'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import { formatQuantity } from '@/helper/Function/product/units'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { buildStoreHeader } from './blocks'
import { describeNumber, loadDocument } from './documentContext'
import { listComplements } from './itemLines'

type Lines = readonly DocumentProductRecord[]

/** Not on the screen printer. */
export function printExchangeCoupons(iddocument: string): AppThunk<Promise<void>> {
  return printTickets(
    iddocument,
    (lines, printer) =>
      printer.hideProductsOnExchangeCoupon
        ? [[]]
        : splitIntoTickets(lines, printer.individualizeProductsOnExchangeCoupon),
    (builder, document, lines) => [
      builder.centered('CUPOM DE TROCA', true),
      builder.centered(describeNumber(document, builder.columns)),
      document.terminal_number ? builder.centered(`Terminal: ${document.terminal_number}`) : '',
      builder.line(),
      ...lines.map(line => builder.text(describeLine(line))),
      lines.length > 0 ? builder.line() : '',
      builder.centered('Apresente este cupom na loja para'),
      builder.centered('realizar a troca dos produtos.'),
      builder.feed(3),
    ],
  )
}

/** Not on the screen printer. */
export function printWithdrawalVia(iddocument: string): AppThunk<Promise<void>> {
  return printTickets(
    iddocument,
    (lines, printer) => splitIntoTickets(lines, printer.individualizeProductsOnWithdrawVia),
    (builder, document, lines) => [
      builder.centered('VIA DE RETIRADA'),
      // Whoever hands out the goods must see that nobody has paid them.
      document.operation === 'budget' ? builder.text('ORÇAMENTO', true, builder.columns, 'center', 2) : '',
      document.withdrawal_number
        ? builder.centered(`SENHA DE RETIRADA: ${String(document.withdrawal_number).padStart(2, '0')}`, true)
        : '',
      builder.centered(describeNumber(document, builder.columns)),
      document.customer_name ? builder.text(`Cliente: ${document.customer_name}`) : '',
      builder.line(),
      ...lines.flatMap(line => [
        ...[describeLine(line), ...listComplements(parseJson(line.complements))].map(text => builder.text(text)),
        builder.feed(1),
      ]),
    ],
  )
}

/** Only whole pieces get a ticket each: the counter hands out what a ticket says, so any other line keeps its quantity. */
function splitIntoTickets(lines: Lines, isIndividual: boolean): Lines[] {
  if (!isIndividual) return [lines]
  return lines.flatMap(line =>
    line.unit === 'UN' && Number.isInteger(line.quantity)
      ? Array.from({ length: line.quantity }, () => [{ ...line, quantity: 1 }])
      : [[line]],
  )
}

const describeLine = ({ quantity, unit, product_name }: DocumentProductRecord) =>
  `${formatQuantity(quantity, unit)} ${unit ?? ''} x ${product_name}`

/** Each ticket is a job of its own, so that the printer cuts between them. */
function printTickets(
  iddocument: string,
  split: (lines: Lines, printer: HelperSettings['printer']) => Lines[],
  build: (builder: PrintBuilder, document: DocumentRecord, lines: Lines) => string[],
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    if (settings.printer.model === 'screen') return
    const document = await loadDocument(iddocument)
    const lines = await db.documentproduct.where({ iddocument }).sortBy('sequential')
    for (const ticket of split(lines, settings.printer)) {
      const builder = new PrintBuilder(settings)
      const header = [builder.reset(), buildStoreHeader(builder, settings)]
      await printContent(getState(), dispatch, [...header, ...build(builder, document, ticket)])
    }
  }
}
