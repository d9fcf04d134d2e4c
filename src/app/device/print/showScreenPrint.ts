import { type AppThunk, HelperCashierHistory, HelperCashierMovement } from '@/core'
import { escapeHtml, getCurrentRoute, isSaleScene } from '@/helper/Function'
import { updateSaleReducer } from '@/sale'
import {
  STATUS_VIEWING_CASHIER_HISTORY,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_SCREEN_PRINTER,
} from '@/type/sale'
import { concatPrintContent, type PrintContent } from './PrintBuilder'

/** Only the image of a QR code that the printout itself made is markup; any other line is text. */
const QR_IMAGE_LINE = /^<img style="width: \d{1,3}%" src="data:image\/png;base64,[A-Za-z0-9+/=]+"><br\/?>$/

/** The line of a printout on screen that draws a QR code. */
export function buildQrImageLine(image: string, widthPercent = 50): string {
  return `<img style="width: ${widthPercent}%" src="${image}"><br>\n`
}

export function renderScreenPrint(content: string, columns: number): string {
  return content
    .split('\n')
    .map(line =>
      QR_IMAGE_LINE.test(line) ? line : escapeHtml(line.slice(0, columns)).replaceAll('  ', '&nbsp;&nbsp;'),
    )
    .join('<br/>')
}

/** Shows a printout in the sale scene instead of printing it. */
export function showScreenPrint(printout: PrintContent): AppThunk {
  return (dispatch, getState) => {
    const content = concatPrintContent(printout)
    const { HelperSettings, SceneSale } = getState()
    const inReports = getCurrentRoute() === 'Report'
    const printerScreenContent = inReports
      ? content
      : renderScreenPrint(content, Number(HelperSettings.printer.columns) || 48)
    dispatch(updateSaleReducer({ printerScreenContent }))

    if (SceneSale.saleStatus === STATUS_VIEWING_CASHIER_HISTORY) {
      dispatch(HelperCashierMovement.updateReducer({ visible: false }))
      dispatch(HelperCashierHistory.updateReducer({ visible: false }))
    }
    // Elsewhere a stored sale may wait to be restored with the status it has.
    const { saleStatus, nextSaleStatus, idDocument } = SceneSale
    if (!isSaleScene() || saleStatus === STATUS_WAITING_PAYMENT_CHANGE) return
    // What the printout interrupted goes on after it; only the coupon of a finished sale ends that sale.
    const interrupted = saleStatus === STATUS_WAITING_SCREEN_PRINTER ? nextSaleStatus : saleStatus
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_SCREEN_PRINTER,
        nextSaleStatus: idDocument ? null : interrupted,
      }),
    )
  }
}
