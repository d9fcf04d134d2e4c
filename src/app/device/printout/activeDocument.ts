import { db } from '@/helper/Database'
import { parseJson, roundDecimals, splitByLength } from '@/helper/Function'
import { fetchCustomer, findHeldServiceCompanion } from '@/payment'
import type { DocumentRecord } from '@/type/database'
import { buildHighlightBlock, buildStoreHeader, isHighlightInverted, padDocumentNumber, spread } from './blocks'
import { buildCovenantReceipt } from './covenantReceipt'
import { type DocumentContext, formatDate, formatTime, loadPayments, money } from './documentContext'
import { buildFiscalFooter, renderQrCode } from './fiscalFooter'
import { buildItemLines } from './itemLines'

const WIDE_COLUMNS = 42
const NARROW_COLUMNS = 26
const NOT_INFORMED = 'não informado'

export function getPrintedNumber({ operation, document_number }: DocumentRecord): string {
  return padDocumentNumber(document_number, operation === 'sale' ? 6 : 8)
}

/** The coupon of a sale, budget, return or service receipt in force. */
export async function buildActiveDocument(context: DocumentContext): Promise<string[]> {
  const { builder, document, settings } = context
  const payments =
    document.operation === 'budget' && settings.budget.printPayments === false ? [] : buildPayments(context)
  return [
    builder.reset(),
    buildStoreHeader(builder, settings),
    ...buildTitle(context),
    ...(await buildIdentification(context)),
    ...buildItemLines(context),
    ...buildTotals(context),
    ...payments,
    ...(document.operation === 'service' ? await buildServicesSummary(context) : []),
    ...buildPromotions(context),
    ...(await buildFiscalFooter(context)),
    ...(await buildCustomerData(context)),
    ...buildStoreMessage(context),
    ...(await buildClubLines(context)),
    ...(document.operation === 'sale-return' ? buildReturnBlock(context) : []),
    ...buildNote(context),
    ...buildComanda(context),
    ...(document.operation === 'sale-return' ? [] : buildVipSummary(context)),
    builder.feed(3),
    ...(await buildCovenantReceipts(context)),
  ]
}

function buildTitle({ builder, columns, document }: DocumentContext): string[] {
  const wide = columns > NARROW_COLUMNS
  const heading = (text: string) => builder.text(text, true, columns, 'center')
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
  const centered = (text: string, bold = false) => builder.text(text, bold, columns, 'center')
  const number = getPrintedNumber(document)
  const terminal = String(document.terminal_number ?? '').padStart(3, '0')
  const date = formatDate(document.created)
  const time = formatTime(document.created)
  const lines: string[] = []

  if (columns <= NARROW_COLUMNS) {
    lines.push(centered(`${date}  ${time}`), centered(`Num: ${number}   Caixa: ${terminal}`))
  } else {
    const operator = document.iduser ? await db.user.get(document.iduser) : undefined
    const hidesNumber = document.operation === 'budget' && settings.budget.printBudgetNumber === false
    lines.push(
      centered(
        hidesNumber
          ? `Data: ${date}   Hora: ${time}`
          : `Num: ${number}  Data: ${date}${columns > WIDE_COLUMNS ? `  Hora: ${time}` : ''}`,
      ),
      centered(`Caixa: ${terminal}  Operador: ${operator?.name ?? ''}`),
    )
  }
  if (document.iduserseller) {
    const seller = document.userseller_name || (await db.user.get(document.iduserseller))?.name || 'Vendedor excluído'
    lines.push(centered(`Vendedor: ${seller}`))
  }
  if (document.service_order_code && (document.operation === 'service' || document.operation === 'budget')) {
    lines.push(centered(`OS nº ${document.service_order_code}`, true))
    const item = document.service_order_item_description
    const pieces = item ? (splitByLength(`Item do Cliente: ${item}`, columns) ?? []) : []
    lines.push(...pieces.map(piece => builder.text(piece)))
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
  const promotions = roundDecimals((document.total_promotion ?? 0) - vipDiscount, 2)
  const deliveryFee = document.total_delivery_fee ?? 0
  const fees = roundDecimals((document.total_surcharge ?? 0) - deliveryFee, 2)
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

function buildPayments({ builder, columns, payments }: DocumentContext): string[] {
  const row = (label: string, value: number) => builder.text(spread(label, money(value), columns, 2))
  const change = roundDecimals(
    payments.reduce((sum, payment) => sum + (payment.total_change ?? 0), 0),
    2,
  )
  return [
    ...payments.map(payment => row(payment.paymentmethod_name, payment.total_received)),
    ...(change > 0 ? [row('Troco', change)] : []),
  ]
}

/** A service receipt is no fiscal document: it tells where the rest of the same sale stands. */
async function buildServicesSummary({ builder, columns, document, payments }: DocumentContext): Promise<string[]> {
  const row = (label: string, value: number) => builder.text(spread(label, money(value), columns, 2))
  const centered = (text: string, bold = false) => builder.text(text, bold, columns, 'center')
  const heading = [builder.line(), centered('RESUMO DA VENDA', true)]
  const productDocument = await findHeldServiceCompanion(document)
  if (!productDocument) {
    return [
      ...heading,
      row('Total de serviços', document.total_document),
      centered('Este comprovante não substitui'),
      centered('documento fiscal.'),
    ]
  }
  const productPayments = await loadPayments(productDocument.iddocument)
  const paid = new Map<string, number>()
  for (const { paymentmethod_name: name, total_payment } of [...productPayments, ...payments]) {
    paid.set(name, roundDecimals((paid.get(name) ?? 0) + total_payment, 2))
  }
  const model = productDocument.model === '55' ? 'NF-e' : 'NFC-e'
  return [
    ...heading,
    row(`Produtos (${model} ${padDocumentNumber(productDocument.document_number, 6)})`, productDocument.total_document),
    row('Serviços (este comprovante)', document.total_document),
    row('TOTAL PAGO', productDocument.total_document + document.total_document),
    builder.text('Pago em:'),
    ...Array.from(paid, ([name, total]) => row(name, total)),
    centered('Este comprovante não substitui'),
    centered('o documento fiscal.'),
  ]
}

function buildPromotions({ builder, columns, document }: DocumentContext): string[] {
  const pieces = splitByLength(document.promotion_sumary ?? '', columns)
  if (!pieces) return []
  return [
    builder.feed(),
    builder.text('PROMOÇÕES APLICADAS', true, columns, 'center'),
    ...pieces.map(piece => builder.text(piece)),
  ]
}

/** Where to deliver, or whose account the purchase is on. */
async function buildCustomerData({
  builder,
  columns,
  document,
  payments,
  settings,
}: DocumentContext): Promise<string[]> {
  const showsAddress = settings.covenant.printCustomerAddressOnSale === true
  if (document.operation_type !== 'delivery' && !showsAddress) return []
  const covenantPayment = payments.find(payment => payment.paymentmethod_type === 'covenant' && payment.idcustomer)
  const idcustomer = document.idcustomer ?? (showsAddress ? covenantPayment?.idcustomer : null)
  if (!idcustomer) return []
  try {
    const customer = await fetchCustomer(idcustomer)
    if (!customer) return []
    const secondPhone = customer.phone2 ? `  /  ${customer.phone2}` : ''
    const lines = [
      `Nome: ${customer.name ?? ''}`,
      `Telefone: ${customer.phone ?? ''} ${secondPhone}`,
      `Bairro: ${customer.neighborhood ?? ''}`,
      `Endereço: ${customer.address ?? ''}, ${customer.addressnumber ?? ''}`,
      ...(customer.addresscomplement ? [`Complemento: ${customer.addresscomplement}`] : []),
      ...(customer.addressreference ? [`Referência: ${customer.addressreference}`] : []),
    ]
    return [
      builder.line(),
      builder.text('DADOS DO CLIENTE', true, columns, 'center'),
      ...lines.map(line => builder.text(line)),
    ]
  } catch (error) {
    console.warn('Erro ao consulta o cliente no Portal.', error)
    return []
  }
}

function buildStoreMessage({ builder, columns, document, settings }: DocumentContext): string[] {
  const { saleMessage, budgetMessage } = settings.store
  const message = document.operation === 'sale' ? saleMessage : document.operation === 'budget' ? budgetMessage : null
  if (!message) return []
  return [builder.line(), ...message.split(/\r?\n/).map(line => builder.text(line, false, columns, 'center'))]
}

async function buildClubLines(context: DocumentContext): Promise<string[]> {
  const { builder, columns, document, model } = context
  const entries = parseJson<{ type?: string; value?: unknown }[]>(document.mercafacilprinterlines)
  if (!Array.isArray(entries) || !entries.length) return []
  const lines = [builder.line()]
  for (const { type, value } of entries) {
    const text = String(value ?? '')
    if (type === 'text') {
      lines.push(...(splitByLength(text, columns) ?? []).map(piece => builder.text(piece, false, columns, 'center')))
    } else if (type === 'qrcode' && text) {
      // An e-mail carries one image, that of the fiscal QR code.
      lines.push(model === 'email' ? builder.qrcode(text) : await renderQrCode(context, text, 35))
    }
  }
  return lines
}

function buildReturnBlock({ builder, columns, document }: DocumentContext): string[] {
  const centered = (text: string, bold = false) => builder.text(text, bold, columns, 'center')
  const opening = [builder.line(), builder.feed()]
  if (document.return_type !== 'cash') return [...opening, centered('USE ESSE CUPOM COMO VALE-TROCA', true)]
  return [
    ...opening,
    centered('VALOR DEVOLVIDO EM DINHEIRO', true),
    builder.feed(),
    builder.text(`Recebido por: ${document.customer_name || NOT_INFORMED}`),
    builder.text(`CPF/CNPJ: ${document.customer_cpf_cnpj || NOT_INFORMED}`),
    builder.feed(5),
    centered('_'.repeat(Math.floor(columns * 0.75))),
    centered('Assinatura do cliente'),
  ]
}

function buildNote({ builder, columns, document, settings }: DocumentContext): string[] {
  if (!settings.general.enableDocumentNote || !document.note) return []
  return [
    builder.line(),
    builder.text('OBSERVAÇÕES', true, columns, 'center'),
    ...(splitByLength(document.note, columns) ?? []).map(piece => builder.text(piece)),
  ]
}

function buildComanda({ builder, document, settings }: DocumentContext): string[] {
  const { generatePreSaleOnFinalizeSale, term } = settings.presale
  if (!generatePreSaleOnFinalizeSale || !document.presale_identificator) return []
  const pair = [String(term ?? '').toUpperCase(), document.presale_identificator] as const
  return [builder.line(), builder.feed(), buildHighlightBlock(builder, [pair], isHighlightInverted(settings))]
}

function buildVipSummary({ builder, columns, document, products }: DocumentContext): string[] {
  const ofLines = products.reduce((sum, product) => sum + (product.total_vip_discount ?? 0), 0)
  const saved = roundDecimals(document.total_vip_discount || ofLines, 2)
  if (!(saved > 0)) return []
  const centered = (text: string) => builder.text(text, true, columns, 'center')
  return [
    builder.line(),
    centered('CLIENTE VIP'),
    builder.text(spread('Subtotal', money(document.total_document + saved), columns)),
    builder.text(spread('Descontos VIP', `- ${money(saved)}`, columns)),
    builder.text(spread('TOTAL A PAGAR', money(document.total_document), columns), true),
    centered(`VOCÊ ECONOMIZOU: R$ ${money(saved)}`),
  ]
}

async function buildCovenantReceipts(context: DocumentContext): Promise<string[]> {
  const number = getPrintedNumber(context.document)
  const receipts = context.payments
    .filter(payment => payment.paymentmethod_type === 'covenant')
    .map(payment => buildCovenantReceipt(context, payment, number))
  return (await Promise.all(receipts)).flat()
}
