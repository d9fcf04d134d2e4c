import type { AppDispatch, AppState } from '@/core/store'
import { isDesktopShell } from '@/helper/Function/platform'
import { readSaleRecord, type SiTefCharge } from '@/tef/siTef/fiscalRecords'
import { finalizeSiTefTransaction } from '@/tef/siTef/siTefOperations'
import { getTefClient, NO_REVERSAL } from './getTefClient'
import { TefError } from './TefCardResult'
import type { ReversedPayment, TefReceipts } from './TefClient'
import { cancelPinPadReading, runTefOperation } from './tefOperation'

/** Reverses a card charge. Without a card client the charge stays, and the operator must know. */
export async function cancelTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  payment: ReversedPayment,
): Promise<TefReceipts> {
  const client = getTefClient(payment.tefmodel || state.HelperSettings.tef.model)
  if (!client) throw new TefError(NO_REVERSAL)
  return (await runTefOperation(() => client.reverse(state, dispatch, payment))) ?? {}
}

/**
 * Confirms or undoes the charges that SiTef holds open for the sale, whatever the terminal's own model is: a method may
 * have another. Answers the charges it covered; one that is not among them was confirmed before and stays.
 */
export async function finalizeTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  confirm: boolean,
): Promise<SiTefCharge[]> {
  if (!isDesktopShell() || !readSaleRecord()) return []
  cancelPinPadReading()
  return finalizeSiTefTransaction(state, dispatch, confirm)
}
