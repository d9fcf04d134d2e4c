/*
 * Builds the coupon of a document as a list of printer texts, from the store header down to
 * receipts that follow the coupon itself. One context with builder, settings, document and
 * payments goes through all the sections, and each returns its own lines, or an empty list where
 * it has nothing to say. Sections that need the database are awaited one after the other. The
 * width of the paper decides between long and short wordings.
 */
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { buildStoreHeader, spread } from './blocks'
import {
  buildClubLines,
  buildComanda,
  buildCustomerData,
  buildNote,
  buildPromotions,
  buildReturnBlock,
  buildStoreMessage,
  buildVipSummary,
} from './couponExtras'
import { buildCovenantReceipts } from './covenantReceipt'
import {
  type DocumentContext,
  describeNumber,
  formatDate,
  formatTime,
  getPrintedNumber,
  money,
  NARROW_COLUMNS,
  NOT_INFORMED,
  WIDE_COLUMNS,
} from './documentContext'
import { buildFiscalFooter } from './fiscalFooter'
import { buildItemLines } from './itemLines'
import { buildServicesSummary } from './servicesSummary'

/** The coupon of a sale, budget, return or service receipt in force. */
export async function buildActiveDocument(context: DocumentContext): Promise<string[]> {
  // The order of this list is the order on paper. The reset has to come first so that it precedes
  // all text, and the feed of three stands before the covenant receipts so that they begin apart
  // from the coupon.
  const { builder, settings } = context
  return [
    builder.reset(),
    buildStoreHeader(builder, settings),
    ...buildTitle(context),
    ...(await buildIdentification(context)),
    ...buildItemLines(context),
    ...buildTotals(context),
    ...buildPayments(context),
    ...(await buildServicesSummary(context)),
    ...buildPromotions(context),
    ...(await buildFiscalFooter(context)),
    ...(await buildCustomerData(context)),
    ...buildStoreMessage(context),
    ...(await buildClubLines(context)),
    ...buildReturnBlock(context),
    ...buildNote(context),
    ...buildComanda(context),
    ...buildVipSummary(context),
    builder.feed(3),
    ...(await buildCovenantReceipts(context)),
  ]
}

function buildTitle({ builder, columns, document }: DocumentContext): string[] {
  const wide = columns > NARROW_COLUMNS
  const heading = (text: string) => builder.centered(text, true)
  // The operation is looked at before the model: a budget is headed as a budget whatever its model
  // says, and only the remaining operations are told apart by 55, 65 or neither.
  switch (document.operation) {
    case 'budget':
      return [heading(wide ? 'ORCAMENTO - SEM VALOR FISCAL' : 'ORCAMENTO')]
    case 'sale-return':
      return [heading('DEVOLUCAO DE PRODUTOS')]
    case 'service':
      return [heading(wide ? 'COMPROVANTE DE SERVICOS' : 'SERVICOS'), heading('SEM VALOR FISCAL')]
    default:
      if (document.model === '55') return [heading('NOTA FISCAL ELETRÔNICA')]
      if (document.model === '65') return [heading(wide ? 'NOTA FISCAL DE CONSUMIDOR ELETRÔNICA' : 'NFC-e')]
      return [heading('VENDA')]
  }
}

/** Number, time, terminal, who sold and to whom. */
async function buildIdentification({ builder, columns, document, settings }: DocumentContext): Promise<string[]> {
  // Terminal 7 is printed as 007, and a document without a terminal as 000.
  const terminal = String(document.terminal_number ?? '').padStart(3, '0')
  const date = formatDate(document.created)
  const time = formatTime(document.created)
  const lines: string[] = []

  if (columns <= NARROW_COLUMNS) {
    lines.push(
      builder.centered(`${date}  ${time}`),
      builder.centered(`Num: ${getPrintedNumber(document)}   Caixa: ${terminal}`),
    )
  } else {
    const operator = document.iduser ? await db.user.get(document.iduser) : undefined
    // Compared with false, so a setting that was never stored still prints the number. Where it is
    // hidden, date and time take over the line that describeNumber would have filled.
    const hidesNumber = document.operation === 'budget' && settings.budget.printBudgetNumber === false
    lines.push(
      builder.centered(hidesNumber ? `Data: ${date}   Hora: ${time}` : describeNumber(document, columns)),
      builder.centered(`Caixa: ${terminal}  Operador: ${operator?.name ?? ''}`),
    )
  }
  if (document.iduserseller) {
    // The name kept in the document wins, and the user table is read only when that name is
    // missing or empty. A seller found in neither place still gets a line, with a fixed text.
    const seller = document.userseller_name || (await db.user.get(document.iduserseller))?.name || 'Vendedor excluído'
    lines.push(builder.centered(`Vendedor: ${seller}`))
  }
  if (document.service_order_code && (document.operation === 'service' || document.operation === 'budget')) {
    lines.push(builder.centered(`OS nº ${document.service_order_code}`, true))
    const item = document.service_order_item_description
    if (item) lines.push(builder.text(`Item do Cliente: ${item}`))
  }
  const consumer = document.customer_cpf_cnpj || NOT_INFORMED
  lines.push(
    builder.line(),
    builder.text(`${columns > WIDE_COLUMNS ? 'CPF/CNPJ do consumidor' : 'Consumidor'}: ${consumer}`),
  )
  if (document.customer_name) lines.push(builder.text(`Nome: ${document.customer_name}`))
  return [...lines, builder.line()]
}

function buildTotals({ builder, columns, document }: DocumentContext): string[] {
  const vipDiscount = document.total_vip_discount ?? 0
  // The VIP discount is contained in the promotions, as the delivery fee is in the surcharge, so
  // each is taken out before it gets its own row. Promotions of 15.00 with 5.00 VIP print as 10.00
  // and 5.00. Rounding removes the tiny remainders of such subtractions, which would otherwise
  // pass the test for more than zero and print an empty row.
  const promotions = roundDecimals((document.total_promotion ?? 0) - vipDiscount, 2)
  const deliveryFee = document.total_delivery_fee ?? 0
  const fees = roundDecimals((document.total_surcharge ?? 0) - deliveryFee, 2)
  // The third entry decides whether a row is printed. The subtotal appears only when it differs
  // from the total, which itself is never left out.
  const rows: [label: string, value: number, shown: boolean][] = [
    ['Subtotal', document.total_gross, document.total_gross !== document.total_document],
    ['Desconto', document.total_discount, document.total_discount > 0],
    ['Promoções', promotions, promotions > 0],
    ['Desconto VIP', vipDiscount, vipDiscount > 0],
    ['Taxa de entrega', deliveryFee, deliveryFee > 0],
    ['Taxas', fees, fees > 0],
    ['TOTAL', document.total_document, true],
  ]
  const bold = (label: string, value: string) => builder.text(spread(label, value, columns), true)
  return [
    ...rows.filter(([, , shown]) => shown).map(([label, value]) => bold(label, money(value))),
    builder.feed(),
    bold('Qtde de itens', String(roundDecimals(document.total_quantity))),
    builder.feed(),
  ]
}

/**
 * A budget can leave out its payments; other operations ignore that setting.
 */
function buildPayments({ builder, columns, document, payments, settings }: DocumentContext): string[] {
  if (document.operation === 'budget' && settings.budget.printPayments === false) return []
  const row = (label: string, value: number) => builder.text(spread(label, money(value), columns, 2))
  // The rows show what was received, not what was kept, so the change is needed to make them add
  // up. It is summed over the payments into one row: 50.00 received with 7.50 change prints 50.00
  // and then Troco 7.50.
  const change = roundDecimals(
    sumBy(payments, payment => payment.total_change ?? 0),
    2,
  )
  return [
    ...payments.map(payment => row(payment.paymentmethod_name, payment.total_received)),
    ...(change > 0 ? [row('Troco', change)] : []),
  ]
}
