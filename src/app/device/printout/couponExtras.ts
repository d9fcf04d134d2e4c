/** What some coupons carry besides what was sold and paid; each block is empty where it does not belong. */

import { parseJson } from '@/helper/Function/json'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney, roundDecimals } from '@/helper/Function/numbers'
import { splitByLength } from '@/helper/Function/text'
import { fetchCustomer } from '@/payment/portal/fetchCustomer'
import { buildHighlightBlock, isHighlightInverted, spread } from './blocks'
import { type DocumentContext, money, NOT_INFORMED } from './documentContext'
import { renderQrCode } from './fiscalFooter'

/**
 * The summary is one long text, cut into pieces no wider than the paper. Without pieces the title
 * is left out as well.
 */
export function buildPromotions({ builder, columns, document }: DocumentContext): string[] {
  const pieces = splitByLength(document.promotion_sumary ?? '', columns)
  if (!pieces) return []
  return [builder.feed(), builder.centered('PROMOÇÕES APLICADAS', true), ...pieces.map(piece => builder.text(piece))]
}

/** Where to deliver, or whose account the purchase is on. */
export async function buildCustomerData({ builder, document, payments, settings }: DocumentContext): Promise<string[]> {
  // This setting does two things: it lets a sale that is no delivery print the block, and it lets
  // the customer be taken from a payment on account.
  const showsAddress = settings.covenant.printCustomerAddressOnSale === true
  if (document.operation_type !== 'delivery' && !showsAddress) return []
  // Covenant payments without a customer are passed over, so a later one that has a customer can
  // still be found.
  const covenantPayment = payments.find(payment => payment.paymentmethod_type === 'covenant' && payment.idcustomer)
  // The document's own customer comes first. A delivery with the setting off never falls back to
  // the payer, and prints nothing if the document names no customer.
  const idcustomer = document.idcustomer ?? (showsAddress ? covenantPayment?.idcustomer : null)
  if (!idcustomer) return []
  // The customer comes from the Portal, so the request can fail. The error is logged and the block
  // dropped, so that the coupon itself still prints.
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
    return [builder.line(), builder.centered('DADOS DO CLIENTE', true), ...lines.map(line => builder.text(line))]
  } catch (error) {
    console.error('Erro ao consulta o cliente no Portal.', error)
    return []
  }
}

export function buildStoreMessage({ builder, document, settings }: DocumentContext): string[] {
  const { saleMessage, budgetMessage } = settings.store
  // Only sales and budgets have a message; returns and services get null and print nothing, not
  // even the rule.
  const message = document.operation === 'sale' ? saleMessage : document.operation === 'budget' ? budgetMessage : null
  if (!message) return []
  // Line breaks typed into the setting are kept, whether they are \n or \r\n.
  return [builder.line(), ...message.split(/\r?\n/).map(line => builder.centered(line))]
}

/**
 * Prints lines that came with the document as JSON, each entry being a text or a QR code. Anything
 * that is not a filled array gives an empty block.
 */
export async function buildClubLines(context: DocumentContext): Promise<string[]> {
  const { builder, columns, document, model } = context
  const entries = parseJson<{ type?: string; value?: unknown }[]>(document.mercafacilprinterlines)
  if (!Array.isArray(entries) || !entries.length) return []
  const lines = [builder.line()]
  // The entries are awaited one after another, which keeps them in their order on paper. Entries
  // of another type, and QR codes without content, are skipped. In an e-mail renderQrCode must not
  // be used here: it would overwrite qrcodeEmailImage, which holds the fiscal code.
  for (const { type, value } of entries) {
    const text = String(value ?? '')
    if (type === 'text') {
      lines.push(...(splitByLength(text, columns) ?? []).map(piece => builder.centered(piece)))
    } else if (type === 'qrcode' && text) {
      // An e-mail carries one image, that of the fiscal QR code.
      lines.push(model === 'email' ? builder.qrcode(text) : await renderQrCode(context, text, 35))
    }
  }
  return lines
}

export function buildReturnBlock({ builder, columns, document }: DocumentContext): string[] {
  if (document.operation !== 'sale-return') return []
  const opening = [builder.line(), builder.feed()]
  // Any return type but cash, a missing one included, makes the coupon a voucher; only cash needs
  // the signature block below.
  if (document.return_type !== 'cash') return [...opening, builder.centered('USE ESSE CUPOM COMO VALE-TROCA', true)]
  // The signature rule takes three quarters of the paper: 36 underscores at 48 columns.
  return [
    ...opening,
    builder.centered('VALOR DEVOLVIDO EM DINHEIRO', true),
    builder.feed(),
    builder.text(`Recebido por: ${document.customer_name || NOT_INFORMED}`),
    builder.text(`CPF/CNPJ: ${document.customer_cpf_cnpj || NOT_INFORMED}`),
    builder.feed(5),
    builder.centered('_'.repeat(Math.floor(columns * 0.75))),
    builder.centered('Assinatura do cliente'),
  ]
}

export function buildNote({ builder, columns, document, settings }: DocumentContext): string[] {
  // Needs both the setting and a note, so a stored note stays off the paper while the setting is
  // off.
  if (!settings.general.enableDocumentNote || !document.note) return []
  return [
    builder.line(),
    builder.centered('OBSERVAÇÕES', true),
    ...(splitByLength(document.note, columns) ?? []).map(piece => builder.text(piece)),
  ]
}

export function buildComanda({ builder, document, settings }: DocumentContext): string[] {
  const { generatePreSaleOnFinalizeSale, term } = settings.presale
  if (!generatePreSaleOnFinalizeSale || !document.presale_identificator) return []
  // A label and its value, as buildHighlightBlock takes them in a list; "as const" keeps the type
  // a pair instead of a loose array.
  const pair = [String(term ?? '').toUpperCase(), document.presale_identificator] as const
  return [builder.line(), builder.feed(), buildHighlightBlock(builder, [pair], isHighlightInverted(settings))]
}

export function buildVipSummary({ builder, columns, document, products }: DocumentContext): string[] {
  if (document.operation === 'sale-return') return []
  const ofLines = sumBy(products, product => product.total_vip_discount ?? 0)
  // With || a document total of 0 also falls back to the sum of the lines. Rounding comes before
  // the check below, so a remainder under half a cent does not print the block.
  const saved = roundDecimals(document.total_vip_discount || ofLines, 2)
  // Written as a negation so that NaN ends here too, which "saved <= 0" would let through.
  if (!(saved > 0)) return []
  // total_document is already net of the discount, so the subtotal adds it back: 40,96 paid with
  // 2,00 saved shows 42,96.
  return [
    builder.line(),
    builder.centered('CLIENTE VIP', true),
    builder.text(spread('Subtotal', money(document.total_document + saved), columns)),
    builder.text(spread('Descontos VIP', `- ${money(saved)}`, columns)),
    builder.text(spread('TOTAL A PAGAR', money(document.total_document), columns), true),
    builder.centered(`VOCÊ ECONOMIZOU: ${formatMoney(saved)}`, true),
  ]
}
