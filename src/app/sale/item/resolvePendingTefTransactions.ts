import type { AppThunk } from '@/core'

/** Tells for each pending transaction whether its sale exists and it must be confirmed. */
export type TefConfirmationFilter = (transaction: { [field: string]: unknown }) => boolean

/** Settles what the card client left open; a SiTef client answers how many transactions it undid. */
export function resolvePendingTefTransactions(
  _shouldConfirm: TefConfirmationFilter | null = null,
): AppThunk<Promise<boolean | number>> {
  throw new Error('resolvePendingTefTransactions is not filled in yet')
}
