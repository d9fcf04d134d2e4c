import { buildScreenImageLine, EMAIL_IMAGE_LINE } from '@/device/print/renderPrintout'
import { getNfceQrContent } from '@/fiscal/rules/getNfceQrContent'
import { generateQrCodeImage } from '@/helper/Function/generateQrCodeImage'
import { type DocumentContext, money, NARROW_COLUMNS } from './documentContext'
import { getQrCodeFromXml } from './getQrCodeFromXml'

declare global {
  /** The QR code of the receipt sent last by e-mail, for the message that carries it as an attachment. */
  var qrcodeEmailImage: string | undefined
}

const KEY_LENGTH = 44

/** Approximate taxes, access key and QR code; nothing for a document without a key. */
export async function buildFiscalFooter(context: DocumentContext): Promise<string[]> {
  const { builder, columns, document, settings } = context
  if (!document.sale_key) return []
  const qrContent =
    document.sale_qrcode ||
    (document.sale_xml
      ? getQrCodeFromXml(document.sale_xml)
      : getNfceQrContent(settings, document.model ?? '', document.sale_key))

  const pieces = [
    builder.line(),
    builder.centered(columns <= NARROW_COLUMNS ? 'OBSERVAÇÕES CONTRIBUINTE' : 'OBSERVAÇÕES DO CONTRIBUINTE'),
  ]
  if (document.model === '65') {
    const share = (percent: unknown) => money((document.total_document * (Number(percent) || 0)) / 100)
    const federal = share(settings.fiscal.federalAverageTax)
    pieces.push(
      builder.text(`Trib Aprox R$${federal} Fed, R$${share(settings.fiscal.stateAverageTax)} Est; Fonte: IBPT`),
    )
  }
  const key = document.sale_key.slice(-KEY_LENGTH)
  pieces.push(builder.line(), builder.text(columns >= 55 ? `Chave: ${key}` : key))
  if (Number(document.contingency) === 1) {
    pieces.push(builder.centered('EMITIDO EM CONTINGENCIA'), builder.centered('Dados fiscais sujeitos a alteracao'))
  }
  if (qrContent) pieces.push(builder.feed(), await renderQrCode(context, qrContent))
  return pieces
}

/** A QR code in the language of the printer, of the screen or of an e-mail. */
export async function renderQrCode({ builder, model }: DocumentContext, content: string, width = 50): Promise<string> {
  switch (model) {
    case 'screen':
      return buildScreenImageLine(await generateQrCodeImage(content), width)
    case 'email':
      globalThis.qrcodeEmailImage = await generateQrCodeImage(content, true)
      return `${EMAIL_IMAGE_LINE}\n`
    case 'escdaruma':
      return builder.qrcodeDaruma(content)
    default:
      return builder.qrcode(content)
  }
}
