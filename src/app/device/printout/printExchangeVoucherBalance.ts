import type { AppThunk } from '@/core'
import { dateLibrary, formatNumber, trustedNow } from '@/helper/Function'
import type { ExchangeVoucherRemainder } from '@/type/SceneSale'
import { PrintBuilder } from '../print/PrintBuilder'
import { printContent } from '../print/printContent'
import { buildStoreHeader } from './blocks'

const formatMoney = (value: number) => `R$ ${formatNumber(value)}`

/** The receipt for what a sale left of an exchange voucher: the customer spends it another time. */
export function printExchangeVoucherBalance({
  document,
  paymentValue,
  remainder,
}: ExchangeVoucherRemainder): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    const builder = new PrintBuilder(settings)
    await printContent(getState(), dispatch, [
      builder.reset(),
      buildStoreHeader(builder, settings),
      builder.centered('SALDO DO VALE-TROCA', true),
      builder.centered(`Impresso em: ${dateLibrary(trustedNow()).format('DD/MM/YYYY HH:mm:ss')}`),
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
}
