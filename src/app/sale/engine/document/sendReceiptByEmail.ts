import { type AppThunk, dialogShow, setLoading, showFastMessage } from '@/core'
import { buildDocumentPrintout, concatPrintContent, renderEmailPrint } from '@/device'
import { emailDanfe } from '@/fiscal'
import { db } from '@/helper/Database'
import { escapeHtml, sendEmail } from '@/helper/Function'
import { nextFinalizeStatusEvent } from '@/payment'
import { setInteractiveHuman } from '@/sale/input'
import { describePortalFailure } from '@/sync'
import { STATUS_CONFIRMING_DOCUMENT_PRINT, STATUS_WAITING_SCREEN_PRINTER } from '@/type/sale'
import { updateSaleReducer } from '../state/updateSaleReducer'

/** Sends the receipt of the document at hand to the address of the sale's customer. */
export function sendReceiptByEmail(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(setLoading(true))
    try {
      await dispatch(sendReceipt())
      showFastMessage('Email enviado com sucesso!')
      dispatch(setInteractiveHuman(''))
      if (getState().SceneSale.lastSaleStatus === STATUS_CONFIRMING_DOCUMENT_PRINT) {
        await dispatch(nextFinalizeStatusEvent())
      } else {
        dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_SCREEN_PRINTER }))
      }
    } catch (error) {
      const text = `Desculpe, houve uma falha ao enviar o email:<br/>${escapeHtml(describePortalFailure(error))}`
      dispatch(dialogShow({ title: 'Houve uma falha', text }))
    } finally {
      dispatch(setLoading(false))
    }
  }
}

function sendReceipt(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const { idDocumentPrinting, idDocument, printerScreenDocument, customerEmail } = getState().SceneSale
    const iddocument = idDocumentPrinting ?? idDocument ?? printerScreenDocument?.iddocument
    if (!iddocument) throw new Error('Não foi possível identificar o documento para enviar o e-mail.')
    const recipient = customerEmail ?? ''
    const document = await db.document.get(iddocument)
    if (document?.model === '55' && getState().HelperSettings.fiscal.printDanfe55) {
      await emailDanfe(recipient, document.sale_xml ?? '', document.sale_key ?? '')
      return
    }
    takeQrCodeImage()
    const printout = await buildDocumentPrintout(getState(), iddocument, 'email')
    const image = takeQrCodeImage()
    await sendEmail({
      recipient,
      subject: 'Cupom da compra',
      body: `Olá!<br/>Segue o cupom da sua compra:<br/><br/>${showAsPaper(concatPrintContent(printout ?? ''))}`,
      ...(image && { images: [{ cid: 'qrcode', name: 'qrcode.png', content: image }] }),
    })
  }
}

/** Building a printout for an e-mail leaves the image of its QR code here. */
function takeQrCodeImage(): string | undefined {
  const image = globalThis.qrcodeEmailImage
  globalThis.qrcodeEmailImage = undefined
  return image
}

/** The columns of a coupon only stand in a font of equal widths. */
function showAsPaper(printout: string): string {
  return `<div style="font-family:monospace;text-align:center;background:#f4eeb1;padding:16px">${renderEmailPrint(printout)}</div>`
}
