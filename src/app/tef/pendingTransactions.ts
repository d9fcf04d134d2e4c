import type { AppThunk } from '@/core'

/** Tells for each transaction left open whether its sale exists, so that it is confirmed and not undone. */
export type TefConfirmationFilter = (transaction: Record<string, unknown>) => boolean

/** Without a card client, no transaction can be open. */
export function isPayGoLastTransactionFinished(): boolean {
  return true
}

/** How many transactions a SiTef client undid: none, since there is no client. */
export function finalizeSiTefPendingTransactions(
  _shouldConfirm: TefConfirmationFilter | null,
): AppThunk<Promise<number>> {
  return async () => 0
}
