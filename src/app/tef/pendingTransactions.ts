import type { AppThunk } from '@/core/store'
import { getCardClient } from './cardClient'

/** Tells for each transaction left open whether its sale exists, so that it is confirmed and not undone. */
export type TefConfirmationFilter = (transaction: Record<string, unknown>) => boolean

/** Without a PayGo client, no transaction can be open. */
export function isPayGoLastTransactionFinished(): boolean {
  return true
}

/** Settles the charges that a SiTef client still holds open, and answers how many it undid. */
export function finalizeSiTefPendingTransactions(
  shouldConfirm: TefConfirmationFilter | null,
): AppThunk<Promise<number>> {
  return async (_dispatch, getState) => {
    const client = getCardClient(getState().HelperSettings, 'sitef')
    if (!client) return 0
    const held = await client.held()
    const confirmed = held.filter(transaction => shouldConfirm?.(transaction))
    if (held.length === 0) return 0
    return (await client.finalize(confirmed.map(({ card_nsu }) => String(card_nsu)))).length
  }
}
