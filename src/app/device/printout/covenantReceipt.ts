import { db } from '@/helper/Database'
import { splitByLength } from '@/helper/Function'
import type { DocumentPaymentRecord } from '@/type/database'
import { buildCutCommand } from '../print/printContent'
import { type DocumentContext, formatDate, formatTime, money } from './documentContext'

/** What the customer signs for a purchase on account. */
export async function buildCovenantReceipt(
  { builder, columns, document, settings }: DocumentContext,
  payment: DocumentPaymentRecord,
  documentNumber: string,
): Promise<string[]> {
  const { covenant, printer, store } = settings
  const centered = (text: string, bold = false) => builder.text(text, bold, columns, 'center')
  const method = await db.paymentmethod.get(payment.idpaymentmethod)
  const balance = payment.covenant_balance ?? 0
  const lines = [
    `Loja: ${store.fancyName ?? ''}`,
    `Terminal: ${document.terminal_number ?? ''}`,
    `Data e hora: ${formatDate(document.created)} ${formatTime(document.created)}`,
    `Documento: ${documentNumber}`,
    payment.customer_name && `Nome: ${payment.customer_name}`,
    payment.customer_reference && `Código: ${payment.customer_reference}`,
    payment.customer_cpf_cnpj && covenant.printCustomerIdentification && `Identificacao: ${payment.customer_cpf_cnpj}`,
    payment.customer_enterprise && `Empresa: ${payment.customer_enterprise}`,
    `Valor pago: ${money(payment.total_payment)}`,
    Number(method?.installments) > 1 && `Parcelas: ${payment.installments ?? 1}`,
    covenant.printBalanceOnSale && `Crédito disponível: ${money(balance)}`,
    covenant.printBalanceOnSale && `Saldo devedor total: ${money((payment.covenant_limit ?? 0) - balance)}`,
  ]
  const customerName = payment.customer_name?.trim() ?? ''
  return [
    printer.guillotine ? buildCutCommand(printer, builder) : '',
    centered('PAGAMENTO EM CONVENIO', true),
    ...lines.filter(line => typeof line === 'string' && line !== '').map(line => builder.text(line)),
    builder.feed(7),
    centered('_'.repeat(Math.floor(columns * 0.75))),
    ...(splitByLength(customerName, columns) ?? []).map(piece => centered(piece)),
    centered('ASSINATURA DO CLIENTE'),
    builder.feed(4),
  ]
}
