/*
 * Sends the receipts of a finished TEF operation to the printer one after another. A failure to
 * print is reported and shown as a warning but not thrown, so that the caller does not take it for
 * a failure of the operation.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppDispatch, AppState } from '@/core/store'
import { printCardSlip } from '@/device/print/printCardSlip'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import type { TefReceipts } from './TefClient'

/** Prints what a menu or a card operation answered; `filtered` prints only the copies that the settings ask for. */
export async function printTefReceipts(
  state: AppState,
  dispatch: AppDispatch,
  result: TefReceipts | true | undefined,
  filtered = false,
): Promise<void> {
  if (!result || result === true) return
  const wants = (copy: string) => !filtered || ['all', copy].includes(state.HelperSettings.tef.receiptsToPrint)
  // A `printList` is printed whole, even when `filtered` is set; the settings choose only between
  // the customer's and the store's copy.
  const receipts = result.printList ?? [
    wants('customer') && result.customer_print,
    wants('store') && result.store_print,
  ]
  try {
    for (const receipt of receipts) {
      // Skips the `false` of an unwanted copy and the undefined of a missing one. The first
      // failure ends the loop, so later receipts are not tried.
      if (typeof receipt === 'string') await printCardSlip(state, dispatch, receipt)
    }
  } catch (error) {
    reportCaughtError('medium', 'terminal-printer', 'Comprovante do TEF não impresso', error)
    showFastMessage('A operação foi feita, mas o comprovante do TEF não foi impresso.', 'warning')
  }
}
