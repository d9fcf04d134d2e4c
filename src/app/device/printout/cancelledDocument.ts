import { BARCODE_ITF } from '../print/PrintBuilder'
import { getPrintedNumber } from './activeDocument'
import { buildStoreHeader } from './blocks'
import { type DocumentContext, formatDate, formatTime, money } from './documentContext'
import { getQrCodeFromXml } from './getQrCodeFromXml'

const KEY_LENGTH = 44
/** Built-in printers whose paper is too narrow for the key's barcodes. */
const TEXT_KEY_ADDRESSES = ['gpos', 'gs300', 'sk210', 'sunmi']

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
  const centered = (text: string, bold = false) => builder.text(text, bold, columns, 'center')
  const cancelledAt = document.cancelled ?? document.created
  const time = columns > 42 ? `  Hora: ${formatTime(cancelledAt)}` : ''
  const isNfce = document.model === '65'
  return [
    builder.reset(),
    buildStoreHeader(builder, settings),
    centered(getTitle(context), true),
    centered(`Num: ${getPrintedNumber(document)}  Data: ${formatDate(cancelledAt)}${time}`),
    centered('CANCELAMENTO', true),
    builder.line(),
    ...(isNfce ? [centered('Dados da NFC-e cancelada', true), centered(document.sale_key ?? '')] : []),
    centered(`TOTAL R$ ${money(document.total_document)}`),
    centered(`${formatDate(document.created)} ${formatTime(document.created)}`),
    builder.line(),
    ...(isNfce ? buildFiscalCancellation(context, cancelledAt) : []),
    builder.feed(3),
  ]
}

function buildFiscalCancellation(context: DocumentContext, cancelledAt: Date | string): string[] {
  const { builder, columns, document, model, settings } = context
  const centered = (text: string, bold = false) => builder.text(text, bold, columns, 'center')
  const heading = centered('Dados da NFC-e de cancelamento', true)
  if (!document.cancellation_key) {
    return [
      heading,
      centered('Venda cancelada antes da transmissão à Sefaz.'),
      centered('Nenhuma nota fiscal foi emitida.'),
    ]
  }
  const key = document.cancellation_key.slice(-KEY_LENGTH)
  const showsKeyAsText = TEXT_KEY_ADDRESSES.includes(String(settings.printer.address ?? '').toLowerCase())
  // The barcode holds digits only; the key of a store with letters in its CNPJ stands above as text.
  const hasBarcodes = !showsKeyAsText && model !== 'screen' && /^\d+$/.test(key)
  const barcode = (digits: string) => builder.barcode(digits, undefined, undefined, BARCODE_ITF)
  const qrContent = getQrCodeFromXml(document.sale_xml)
  return [
    heading,
    centered(`${formatDate(cancelledAt)} ${formatTime(cancelledAt)}`),
    builder.feed(),
    showsKeyAsText ? builder.text(`Chave: ${key}`) : centered(key),
    ...(hasBarcodes ? [barcode(key.slice(0, 22)), builder.feed(), barcode(key.slice(-22))] : []),
    ...(qrContent && model !== 'screen'
      ? [builder.feed(), model === 'escdaruma' ? builder.qrcodeDaruma(qrContent) : builder.qrcode(qrContent)]
      : []),
  ]
}
