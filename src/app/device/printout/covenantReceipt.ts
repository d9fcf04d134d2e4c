/*
 * Builds the receipts that a customer signs for purchases on account, to be printed along with the
 * coupon. buildCovenantReceipts picks the covenant payments from the context and has
 * buildCovenantReceipt write one receipt for each, looking up the payment method in the local
 * database. The results are joined into one flat list of pieces, which is empty if nothing was
 * paid on account.
 */
import { buildCutCommand } from '@/device/print/printContent'
import { db } from '@/helper/Database/database'
import type { DocumentPaymentRecord } from '@/type/database'
import { type DocumentContext, formatDate, formatTime, getPrintedNumber, money } from './documentContext'

/** What the customer signs for a purchase on account, once for each such payment. */
export async function buildCovenantReceipts(context: DocumentContext): Promise<string[]> {
  const payments = context.payments.filter(payment => payment.paymentmethod_type === 'covenant')
  // The lookups run side by side, yet Promise.all keeps the order of the payments. One failed
  // lookup rejects the whole list.
  return (await Promise.all(payments.map(payment => buildCovenantReceipt(context, payment)))).flat()
}

async function buildCovenantReceipt(
  { builder, columns, document, settings }: DocumentContext,
  payment: DocumentPaymentRecord,
): Promise<string[]> {
  const { covenant, printer, store } = settings
  // Read only to learn whether the method allows more than one instalment. If it is not found,
  // Number(undefined) is NaN and the instalment line is left out.
  const method = await db.paymentmethod.get(payment.idpaymentmethod)
  const { covenant_balance: balance } = payment
  // Unknown where the Portal was not asked for the customer's credit.
  const showsBalance = covenant.printBalanceOnSale && typeof balance === 'number'
  // A condition that fails leaves false, null, undefined or an empty string in the list; the
  // filter below drops these before they reach the builder. The debt is limit less balance: 100
  // and 40 give 60,00.
  const lines = [
    `Loja: ${store.fancyName ?? ''}`,
    `Terminal: ${document.terminal_number ?? ''}`,
    `Data e hora: ${formatDate(document.created)} ${formatTime(document.created)}`,
    `Documento: ${getPrintedNumber(document)}`,
    payment.customer_name && `Nome: ${payment.customer_name}`,
    payment.customer_reference && `Código: ${payment.customer_reference}`,
    payment.customer_cpf_cnpj && covenant.printCustomerIdentification && `Identificacao: ${payment.customer_cpf_cnpj}`,
    payment.customer_enterprise && `Empresa: ${payment.customer_enterprise}`,
    `Valor pago: ${money(payment.total_payment)}`,
    Number(method?.installments) > 1 && `Parcelas: ${payment.installments ?? 1}`,
    showsBalance && `Crédito disponível: ${money(balance)}`,
    showsBalance && `Saldo devedor total: ${money((payment.covenant_limit ?? 0) - balance)}`,
  ]
  const customerName = payment.customer_name?.trim() ?? ''
  // The cut comes first, so each receipt is separated from the paper before it.
  return [
    printer.guillotine ? buildCutCommand(printer, builder) : '',
    builder.centered('PAGAMENTO EM CONVENIO', true),
    ...lines.filter(line => typeof line === 'string' && line !== '').map(line => builder.text(line)),
    builder.feed(7),
    builder.centered('_'.repeat(Math.floor(columns * 0.75))),
    customerName ? builder.centered(customerName) : '',
    builder.centered('ASSINATURA DO CLIENTE'),
    builder.feed(4),
  ]
}
