import { dialogShow } from '@/core/slices/dialogQueue'
import { HelperCashierHistory } from '@/core/slices/HelperCashierHistory'
import { HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import type { AppThunk } from '@/core/store'
import { isSaleScene } from '@/helper/Function/screen'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  STATUS_VIEWING_CASHIER_HISTORY,
  STATUS_WAITING_CUSTOMER_EMAIL,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_SCREEN_PRINTER,
} from '@/type/sale'
import { concatPrintContent, type PrintContent } from './PrintBuilder'
import { renderScreenPrint } from './renderPrintout'

/**
 * Shows a printout instead of printing it: in the sale scene as part of the sale, elsewhere in a dialog. A coupon comes with
 * its document, from which it can be sent by e-mail.
 */
export function showScreenPrint(content: PrintContent, document: DocumentRecord | null = null): AppThunk {
  return (dispatch, getState) => {
    const { HelperSettings, SceneSale } = getState()
    const columns = Number(HelperSettings.printer.columns) || 48
    const printerScreenContent = renderScreenPrint(concatPrintContent(content), columns)
    if (!isSaleScene()) {
      const text = `<div class="printout">${printerScreenContent}</div>`
      dispatch(dialogShow({ title: 'Impressão', text }))
      return
    }
    if (SceneSale.saleStatus === STATUS_VIEWING_CASHIER_HISTORY) {
      dispatch(HelperCashierMovement.updateReducer({ visible: false }))
      dispatch(HelperCashierHistory.updateReducer({ visible: false }))
    }
    // The change stays on screen until it is given, the address until it is typed; the printout follows them.
    const isAnswering =
      SceneSale.saleStatus === STATUS_WAITING_PAYMENT_CHANGE || SceneSale.saleStatus === STATUS_WAITING_CUSTOMER_EMAIL
    dispatch(
      updateSaleReducer({
        printerScreenContent,
        printerScreenDocument: document,
        statusBehindPrintout: getInterruptedStatus(SceneSale),
        ...(!isAnswering && { saleStatus: STATUS_WAITING_SCREEN_PRINTER }),
      }),
    )
  }
}

/** What goes on once the printout is closed: nothing after a finished sale, else what the operator was doing. */
function getInterruptedStatus(sale: SceneSaleState): SceneSaleState['statusBehindPrintout'] {
  const { idDocument, saleStatus, lastSaleStatus, nextSaleStatus } = sale
  if (idDocument) return null
  if (saleStatus === STATUS_WAITING_SCREEN_PRINTER || saleStatus === STATUS_WAITING_CUSTOMER_EMAIL) {
    return sale.statusBehindPrintout
  }
  // The history and the wizard under it were closed to show the printout.
  return saleStatus === STATUS_VIEWING_CASHIER_HISTORY
    ? { saleStatus: STATUS_WAITING_PRODUCT, lastSaleStatus: null, nextSaleStatus: null }
    : { saleStatus, lastSaleStatus, nextSaleStatus }
}
