import { flushStorage } from '@/core/flushStorage'
import type { AppDispatch, AppState } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { findRegisteredTefPayment } from '@/sale/engine/guard/findRegisteredTefPayment'
import { cancelTefTransaction } from '@/tef/cancelTefTransaction'
import { printTefReceipts } from '@/tef/printTefReceipts'
import { describeTefFailure, UnansweredError } from '@/tef/TefCardResult'
import { isTefPayment } from '@/tef/tefPayments'
import { clearTefPendingOf } from '@/tef/tefPending'
import type { SalePayment } from '@/type/SalePayment'
import { markCharges } from './markCharges'
import { notePaymentReturned } from './notePaymentReturned'

/** What became of a charge that was to go back to its customer. The messages are markup, for the operator. */
export type Reversal =
  | { outcome: 'reversed' }
  /** The customer still pays it. */
  | { outcome: 'refused'; message: string }
  /** Asked for a second time it may be refused for ever: somebody has to look it up. */
  | { outcome: 'unknown'; message: string }

/** A charge that has not gone back, or not for certain. */
export type FailedReversal = Exclude<Reversal, { outcome: 'reversed' }> & { payment: SalePayment }

/**
 * Gives the charge of a card payment back, and prints its receipts. Nobody waits for the printer: with the card reversed,
 * the rest of the cancellation must follow.
 */
export async function reverseTefPayment(
  dispatch: AppDispatch,
  state: AppState,
  payment: SalePayment,
): Promise<Reversal> {
  if (!isTefPayment(payment)) return { outcome: 'reversed' }
  try {
    // A charge that pays a registered sale belongs to that one.
    if (!payment.iddocument && (await findRegisteredTefPayment([payment]))) return { outcome: 'reversed' }
    dispatch(setLoading(true))
    // After a power cut nothing else tells that the money may have gone back.
    dispatch(markCharges([payment], 'owed'))
    await flushStorage()
    const receipts = await cancelTefTransaction(state, dispatch, payment)
    clearTefPendingOf(payment)
    await noteReversal(payment)
    void printTefReceipts(state, dispatch, receipts)
    return { outcome: 'reversed' }
  } catch (error) {
    const message = describeTefFailure(error)
    if (error instanceof UnansweredError) return { outcome: 'unknown', message }
    dispatch(markCharges([payment], null))
    return { outcome: 'refused', message }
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
