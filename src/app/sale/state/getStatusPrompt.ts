/*
 * Turns a status of the sale into the sentence shown to the operator. The status picks a standard
 * text from a table, and a switch replaces it where the wording depends on the operation, the
 * amounts, the customer or the kind of presale. Small helpers build the longer sentences from the
 * same state. Nothing is stored or changed, so equal input gives equal text. Some results carry
 * HTML for bold type and line breaks, so they are markup and not plain text.
 */
import { formatCpfCnpj, removeMask } from '@/helper/Function/identifiers'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml, isMasculineWord, withArticle } from '@/helper/Function/text'
import { INITIAL_SALE_STATE, type SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getFocusedSaleProduct } from './getFocusedSaleProduct'

/** What the operator reads in a status of this sale. */
export function getStatusPrompt(status: is.SaleStatus | null, state?: Partial<SceneSaleState> | null): string {
  if (status === null) return ''
  // Callers may pass part of a state or none; the initial state fills the gaps. A key that is
  // present but undefined still overrides the initial value.
  const current = { ...INITIAL_SALE_STATE, ...state }
  const text = is.STATUS_PROMPTS[status] ?? ''
  switch (status) {
    case is.STATUS_WAITING_PRODUCT_WEIGHT:
      // Null means that the unit has no question of its own, and the standard text stays.
      return promptOfMeasure(current) ?? text
    case is.STATUS_WAITING_SALE_DISCOUNT:
      // A discount of zero still has to be entered, so the standard text asks for it; afterwards
      // the line shows the amount.
      return current.totalDiscount ? `DESCONTO ${formatMoney(current.totalDiscount)}` : text
    case is.STATUS_WAITING_SALE_SURCHARGE:
      return promptOfSurcharge(current)
    case is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION:
      return promptOfOpenSaleCancellation(current)
    case is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION:
      return promptOfDocumentCancellation(current)
    case is.STATUS_CONFIRMING_FINISH_DOCUMENT:
      if (current.operation === is.OPERATION_BUDGET) return 'Deseja finalizar o orçamento?'
      if (current.operation === is.OPERATION_SALE_RETURN) return 'Deseja finalizar a devolução?'
      return text
    case is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT:
      return `Colocar o ${withKind(formatCpfCnpj(current.customerCpfCnpjPromotion))} também na nota fiscal?`
    case is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ:
      // The sale's own number goes in as it is stored, and only the promotion's number is
      // formatted here. An empty string counts as no number, hence `||`.
      return `Utilizar o ${withKind(current.customerCpfCnpj || formatCpfCnpj(current.customerCpfCnpjPromotion))}?`
    case is.STATUS_CUSTOMER_PAYING_BILL:
      return String(current.customerBillPaymentData.customername ?? '')
    case is.STATUS_WAITING_PAYMENT_VALUE: {
      // With no method selected the index becomes -1, which finds nothing, and the remaining total
      // is offered. A method that requires its value to be typed shows zero instead, so no amount
      // is suggested.
      const method = current.paymentMethodList[current.selectedPaymentMethodIndex ?? -1]
      return `Informe o Valor ${formatMoney(method?.requirevalueentry ? 0 : current.totalRemaining)}`
    }
    case is.STATUS_WAITING_SCREEN_PRINTER:
      return current.operation === is.OPERATION_SALE ? 'Impressão do cupom' : text
    case is.STATUS_SEARCHING_DOCUMENT_CANCELATION:
      return current.operation === is.OPERATION_BUDGET ? 'Informe o orçamento a ser cancelado' : text
    case is.STATUS_CONFIRMING_BILL_BUDGET:
      return `Efetivar o orçamento ${getSelectedDocumentNumber(current)}?`
    case is.STATUS_LISTING_PRESALES:
    case is.STATUS_WAITING_PRESALE_IDENTIFICATOR:
      return `Informe ${withArticle(termOf(current))}`
    case is.STATUS_WAITING_PRESALE_PLACE:
      return `Informe ${withArticle(current.preSalePlaceTerm || 'local')}`
    case is.STATUS_MANAGING_PRESALE:
      // A sale without a presale type gets the title of the default type.
      return PRESALE_MANAGEMENT_TITLES[current.preSaleType ?? is.PRESALETYPE_DEFAULT]
    case is.STATUS_CONFIRMING_PRESALE_DELETION:
      // The fixed words win over the shop's term: a delivery is called "pedido" even where the
      // shop has set a term. Other types, and none, use the term.
      return `Deseja excluír ${withArticle(PRESALE_WORDS[current.preSaleType ?? ''] ?? termOf(current))}?`
    default:
      return text
  }
}

const PRESALE_MANAGEMENT_TITLES = {
  delivery: 'Pedidos delivery',
  wait: 'Vendas em espera',
  erp: 'Pré-vendas do ERP',
  default: 'Gerenciando pedidos',
}

/** Orders that go by a word of their own, whatever the store calls its presales. */
const PRESALE_WORDS: Record<string, string> = { delivery: 'pedido', wait: 'venda em espera' }

/**
 * An empty term counts as none, so a prompt never has a gap where the word belongs.
 */
const termOf = (current: SceneSaleState) => current.preSaleTerm || 'pré-venda'

/**
 * Tells the two kinds by length without the mask: 248.153.602-94 leaves 11 characters and is a
 * CPF, anything longer is called a CNPJ.
 */
function withKind(cpfCnpj: string | null): string {
  return `${removeMask(cpfCnpj).length > 11 ? 'CNPJ' : 'CPF'} <b>${cpfCnpj ?? ''}</b>`
}

/**
 * The focused product may be a sale line, which can have a `product_unit`, or a catalogue record
 * with just `unit`; the `in` test keeps them apart. With no product in focus the unit is undefined
 * and the result null.
 */
function promptOfMeasure(current: SceneSaleState): string | null {
  const focused = getFocusedSaleProduct(current)
  const unit = focused && 'product_unit' in focused ? (focused.product_unit ?? focused.unit) : focused?.unit
  if (unit === 'MT') return 'Informe a metragem'
  if (unit === 'LT' || unit === 'ML') return 'Informe a mililitragem'
  return null
}

/**
 * Zero or no surcharge asks for the value, any other states it. The delivery mode changes only the
 * words.
 */
function promptOfSurcharge({ deliveryFeeMode, totalSurcharge }: SceneSaleState): string {
  if (!totalSurcharge) return deliveryFeeMode ? 'Informe o valor da taxa de entrega' : 'Informe o total de acréscimo'
  return `${deliveryFeeMode ? 'TAXA DE ENTREGA' : 'ACRÉSCIMO'} ${formatMoney(totalSurcharge)}`
}

function promptOfOpenSaleCancellation(current: SceneSaleState): string {
  // An open presale comes before the operation and the service order: cancelling then concerns the
  // changes made to it, and the question has to say so.
  if (current.selectedPreSale) {
    if (current.preSaleType === is.PRESALETYPE_DELIVERY) return 'Deseja cancelar as alterações no pedido?'
    if (current.preSaleType === is.PRESALETYPE_WAIT) return 'Deseja cancelar as alterações na venda em espera?'
    const term = termOf(current)
    // The gender picks the contraction, "no" or "na". With more than one presale being paid, both
    // contraction and term take an "s", as in "nas pré-vendas".
    const isMasculine = isMasculineWord(term)
    return current.preSaleListForPayment.length > 1
      ? `Deseja cancelar as alterações ${isMasculine ? 'nos' : 'nas'} ${term}s?`
      : `Deseja cancelar as alterações ${isMasculine ? 'no' : 'na'} ${term}?`
  }
  if (current.operation === is.OPERATION_BUDGET) return 'Deseja cancelar o orçamento atual?'
  if (current.serviceOrder) {
    return `Deseja cancelar a venda e desistir da OS nº ${current.serviceOrder.code}?<br>A OS voltará a ficar disponível para cobrança.`
  }
  return 'Deseja cancelar a venda atual?'
}

function promptOfDocumentCancellation(current: SceneSaleState): string {
  const { documentToCancel: document, selectedPreSale } = current
  // Asks about the presale only if no document was chosen; a chosen document goes first.
  if (!document && selectedPreSale) return `Deseja excluír ${withArticle(termOf(current))}?`
  const word = current.operation === is.OPERATION_BUDGET ? 'o orçamento' : 'a venda'
  // The number is escaped because the prompt is read as markup.
  if (document) return `Deseja cancelar ${word} ${escapeHtml(document.document_number ?? '')}?`
  return `Deseja cancelar ${word} ${word === 'a venda' ? 'selecionada' : 'selecionado'}?`
}

/**
 * Without a selection, or with an index outside the list, the number is an empty string.
 */
const getSelectedDocumentNumber = ({ searchDocumentResult, searchDocumentSelectedIndex }: SceneSaleState) =>
  searchDocumentResult[searchDocumentSelectedIndex ?? -1]?.document_number ?? ''
