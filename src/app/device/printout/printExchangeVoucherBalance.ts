/*
 * Prints a slip with the value of an exchange voucher, what this purchase used of it and what is
 * left, on top of the header that printSlip adds.
 */
import type { AppThunk } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import type { ExchangeVoucherRemainder } from '@/type/SceneSale'
import { printSlip } from './printSlip'

/** The receipt for what a sale left of an exchange voucher: the customer spends it another time. */
export function printExchangeVoucherBalance({
  document,
  paymentValue,
  remainder,
}: ExchangeVoucherRemainder): AppThunk<Promise<void>> {
  // The remainder is printed as it is handed in, not worked out here: for a voucher of 100,00 with
  // 60,00 used, the caller must pass 40,00.
  return printSlip('SALDO DO VALE-TROCA', builder => [
    builder.line(),
    builder.feed(1),
    builder.text(`Cupom de devolução: ${document.document_number}`),
    builder.text(`Valor do vale-troca: ${formatMoney(document.total_document)}`),
    builder.text(`Utilizado nesta compra: ${formatMoney(paymentValue)}`),
    builder.line(),
    builder.centered('Saldo restante:'),
    builder.centered(formatMoney(remainder), true),
    builder.feed(1),
    builder.centered('APRESENTE ESSE CUPOM PARA USAR O SALDO'),
    builder.feed(3),
  ])
}
