/*
 * Builds the slip that tells of a cancelled document, whatever its kind: title, number, total and
 * the time of the sale. For an NFC-e (model 65) buildCancelledDocument adds the key of the sale
 * and hands over to buildFiscalCancellation, which decides how much can be told about the
 * cancellation itself. Both write through the builder of the context they are given and return
 * pieces in paper order.
 */
import { BARCODE_ITF } from '@/device/print/PrintBuilder'
import { formatMoney } from '@/helper/Function/numbers'
import { buildStoreHeader } from './blocks'
import { type DocumentContext, describeNumber, formatDate, formatTime } from './documentContext'
import { getQrCodeFromXml } from './getQrCodeFromXml'

/**
 * Keys are cut to their last 44 characters, so a prefix before the key is not printed.
 */
const KEY_LENGTH = 44
/** Built-in printers whose paper is too narrow for the key's barcodes. */
const TEXT_KEY_ADDRESSES = ['gpos', 'gs300', 'sk210', 'sunmi']

/**
 * The operation outranks the model: a budget, return or service keeps its own title even if the
 * document has a model. Only the remaining operations are told apart by 55, 65 or neither.
 */
function getTitle({ document }: DocumentContext): string {
  switch (document.operation) {
    case 'budget':
      return 'ORCAMENTO - SEM VALOR FISCAL'
    case 'sale-return':
      return 'DEVOLUCAO DE PRODUTOS'
    case 'service':
      return 'COMPROVANTE DE SERVICOS - SEM VALOR FISCAL'
    default:
      if (document.model === '55') return 'NOTA FISCAL ELETRÔNICA'
      return document.model === '65' ? 'NOTA FISCAL DE CONSUMIDOR ELETRÔNICA' : 'VENDA'
  }
}

/** The notice that a document was cancelled. */
export function buildCancelledDocument(context: DocumentContext): string[] {
  const { builder, columns, document, settings } = context
  // Without a cancellation time the creation time stands in. This date goes into the number line,
  // while the creation time is printed again below the total.
  const cancelledAt = document.cancelled ?? document.created
  const isNfce = document.model === '65'
  return [
    builder.reset(),
    buildStoreHeader(builder, settings),
    builder.centered(getTitle(context), true),
    builder.centered(describeNumber(document, columns, cancelledAt)),
    builder.centered('CANCELAMENTO', true),
    builder.line(),
    ...(isNfce ? [builder.centered('Dados da NFC-e cancelada', true), builder.centered(document.sale_key ?? '')] : []),
    builder.centered(`TOTAL ${formatMoney(document.total_document)}`),
    builder.centered(`${formatDate(document.created)} ${formatTime(document.created)}`),
    builder.line(),
    ...(isNfce ? buildFiscalCancellation(context, cancelledAt) : []),
    builder.feed(3),
  ]
}

/**
 * Three outcomes, tested in this order: no key but a protocol gives heading and time; neither
 * gives the notice that nothing was issued; a key gives the full block.
 */
function buildFiscalCancellation(
  { builder, document, model, settings }: DocumentContext,
  cancelledAt: Date | string,
): string[] {
  const heading = builder.centered('Dados da NFC-e de cancelamento', true)
  const time = builder.centered(`${formatDate(cancelledAt)} ${formatTime(cancelledAt)}`)
  // Cancelled in the back office, which tells no key.
  if (!document.cancellation_key && document.sale_protocol) return [heading, time]
  // A protocol was ruled out just above, so this sale was never authorized. Swapping the two
  // checks would deny an invoice that existed.
  if (!document.cancellation_key) {
    return [
      heading,
      builder.centered('Venda cancelada antes da transmissão à Sefaz.'),
      builder.centered('Nenhuma nota fiscal foi emitida.'),
    ]
  }
  const key = document.cancellation_key.slice(-KEY_LENGTH)
  // Compared in lower case, so "GPOS" matches too; a missing address becomes an empty string and
  // matches none.
  const showsKeyAsText = TEXT_KEY_ADDRESSES.includes(String(settings.printer.address ?? '').toLowerCase())
  // The barcode holds digits only; the key of a store with letters in its CNPJ stands above as text.
  const hasBarcodes = !showsKeyAsText && model !== 'screen' && /^\d+$/.test(key)
  // ITF encodes digits in pairs, so each barcode needs an even count: the 44 digits split into 22
  // and 22.
  const barcode = (digits: string) => builder.barcode(digits, undefined, undefined, BARCODE_ITF)
  const qrContent = getQrCodeFromXml(document.sale_xml)
  return [
    heading,
    time,
    builder.feed(),
    showsKeyAsText ? builder.text(`Chave: ${key}`) : builder.centered(key),
    ...(hasBarcodes ? [barcode(key.slice(0, 22)), builder.feed(), barcode(key.slice(-22))] : []),
    ...(qrContent && model !== 'screen'
      ? [builder.feed(), model === 'escdaruma' ? builder.qrcodeDaruma(qrContent) : builder.qrcode(qrContent)]
      : []),
  ]
}
