import type { AppDispatch, AppState } from '@/core/store'
import { getTefClient, NO_REVERSAL } from './getTefClient'
import { TefError } from './TefCardResult'
import type { ReversedPayment, TefReceipts } from './TefClient'
import { runTefOperation } from './tefOperation'

/** Reverses a card charge. Without a TEF client the charge stays, and the operator must know. */
export async function cancelTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  payment: ReversedPayment,
): Promise<TefReceipts> {
  const client = getTefClient(payment.tefmodel || state.HelperSettings.tef.model)
  if (!client) throw new TefError(NO_REVERSAL)
  return (await runTefOperation(() => client.reverse(state, dispatch, payment))) ?? {}
}
