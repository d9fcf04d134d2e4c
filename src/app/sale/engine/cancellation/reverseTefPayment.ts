import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppDispatch, AppState } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { printCardSlip } from '@/device/print/printCardSlip'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { findRegisteredTefPayment } from '@/sale/engine/guard/findRegisteredTefPayment'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { cancelTefTransaction } from '@/tef/heldTransactions'
import { isTefPayment } from '@/tef/tefPayments'
import { clearTefPendingOf } from '@/tef/tefPending'
import type { SalePayment } from '@/type/SalePayment'
import { notePaymentReturned } from './notePaymentReturned'
import { forgetReversalAsked, noteReversalAsked } from './unansweredReversal'

/**
 * Reverses the charge of a card payment and prints its receipts; false, and the operator knows why, when it failed. Nobody
 * waits for the printer: with the card reversed, the rest of the cancellation must follow.
 */
export async function reverseTefPayment(
  dispatch: AppDispatch,
  state: AppState,
  payment: SalePayment,
): Promise<boolean> {
  if (!isTefPayment(payment)) return true
  try {
    // A charge that pays a registered sale belongs to that one.
    if (!payment.iddocument && (await findRegisteredTefPayment([payment]))) return true
    dispatch(setLoading(true))
    await noteReversalAsked(payment)
    const { customer_print, store_print } = await cancelTefTransaction(state, dispatch, payment)
    clearTefPendingOf(payment)
    await noteReversal(payment)
    void printReceipts([customer_print, store_print], state, dispatch)
    return true
  } catch (error) {
    forgetReversalAsked()
    dispatch(updateSaleReducer({ interactiveError: getErrorMessage(error) }))
    return false
  } finally {
    dispatch(setLoading(false))
  }
}

/** The money is on its way back, whether or not it could be noted. */
async function noteReversal(payment: SalePayment) {
  try {
    await notePaymentReturned(payment)
  } catch (error) {
    reportCaughtError('high', 'tef', 'Estorno do cartão feito, mas não anotado', error)
  }
}

/** The money is on its way back: a printer without paper must not have the charge reversed again. */
async function printReceipts(receipts: readonly (string | null | undefined)[], state: AppState, dispatch: AppDispatch) {
  try {
    for (const receipt of receipts) await printCardSlip(state, dispatch, receipt)
  } catch (error) {
    reportCaughtError('medium', 'terminal-printer', 'Comprovante do estorno não impresso', error)
    showFastMessage('O cartão foi estornado, mas o comprovante não foi impresso.', 'warning')
  }
}
