/*
 * E-mails the receipt of a finished document, either as a DANFE or as a coupon rendered to HTML,
 * and then moves the sale screen on. The sale command wraps the sending in the loading veil and
 * turns whatever is thrown below it into a dialog. The coupon's QR code travels through a global
 * variable, which has to be emptied before the printout is built and read right after.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { concatPrintContent } from '@/device/print/PrintBuilder'
import { renderEmailPrint } from '@/device/print/renderPrintout'
import { buildDocumentPrintout } from '@/device/printout/printDocument'
import { emailDanfe, hasDanfe } from '@/fiscal/danfe'
import { db } from '@/helper/Database/database'
import { sendEmail } from '@/helper/Function/sendEmail'
import { escapeHtml } from '@/helper/Function/text'
import { nextFinalizeStatusEvent } from '@/payment/finalize/postSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { STATUS_CONFIRMING_DOCUMENT_PRINT, STATUS_WAITING_SCREEN_PRINTER } from '@/type/sale'

/** Sends the receipt of the document at hand to the address of the sale's customer. The next one's goods wait for it. */
export function sendReceiptByEmail(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    // Taken before the first wait, so that it stands for the sale the e-mail was asked for.
    const isSameSale = watchSale(getState)
    dispatch(setLoading(true))
    try {
      await dispatch(sendReceipt())
      showFastMessage('Email enviado com sucesso!')
      // The success message is due in either case, but the input line and status by now belong to
      // another sale. The veil is still lifted, in `finally`.
      if (!isSameSale()) return
      dispatch(setInteractiveHuman(''))
      if (getState().SceneSale.lastSaleStatus === STATUS_CONFIRMING_DOCUMENT_PRINT) {
        await dispatch(nextFinalizeStatusEvent())
      } else {
        dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_SCREEN_PRINTER }))
      }
    } catch (error) {
      // The dialog text is HTML, as its line break shows, so the failure's own words are escaped.
      // Input line and status stay as they were, ready for another try.
      const text = `Desculpe, houve uma falha ao enviar o email:<br/>${escapeHtml(describePortalFailure(error))}`
      dispatch(dialogShow({ title: 'Houve uma falha', text }))
    } finally {
      dispatch(setLoading(false))
    }
  })
}

function sendReceipt(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const { printerScreenDocument, idDocument, customerEmail } = getState().SceneSale
    const recipient = customerEmail ?? ''
    // The document shown on the screen printer goes before the one of the sale.
    const iddocument = printerScreenDocument?.iddocument ?? idDocument
    if (!iddocument) throw new Error('Não foi possível identificar o documento para enviar o e-mail.')
    const document = await db.document.get(iddocument)
    // A document that is not in the local database goes out as a coupon, even with the DANFE
    // setting on.
    if (getState().HelperSettings.fiscal.printDanfe55 && document && hasDanfe(document)) {
      await emailDanfe(recipient, document.sale_xml ?? '', document.sale_key ?? '')
    } else await emailCoupon(getState(), recipient, iddocument)
  }
}

async function emailCoupon(state: AppState, recipient: string, iddocument: string): Promise<void> {
  // Throws away an image left by an earlier printout; otherwise a coupon without a QR code would
  // be sent with that one.
  takeQrCodeImage()
  const printout = concatPrintContent((await buildDocumentPrintout(state, iddocument, 'email')) ?? '')
  const image = takeQrCodeImage()
  await sendEmail({
    recipient,
    subject: 'Cupom da compra',
    body: `Olá!<br/>Segue o cupom da sua compra:<br/><br/>${showAsPaper(printout)}`,
    ...(image && { images: [{ cid: 'qrcode', name: 'qrcode.png', content: image }] }),
  })
}

/** Building a printout for an e-mail leaves the image of its QR code here. */
function takeQrCodeImage(): string | undefined {
  // Reading also clears it, so an image is handed out once.
  const image = globalThis.qrcodeEmailImage
  globalThis.qrcodeEmailImage = undefined
  return image
}

/** The columns of a coupon only stand in a font of equal widths. */
function showAsPaper(printout: string): string {
  return `<div style="font-family:monospace;text-align:center;background:#f4eeb1;padding:16px">${renderEmailPrint(printout)}</div>`
}
