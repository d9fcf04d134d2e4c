import type { AppThunk } from '@/core'

/** Which pending SiTef transaction belongs to a registered sale, or null. */
export function getSiTefBootConfirmationFilter(): Promise<
  ((transaction: { CupomFiscal?: unknown }) => boolean) | null
> {
  throw new Error('getSiTefBootConfirmationFilter is not filled in yet')
}

/** Takes the charges that SiTef undid out of the sale; true when there were some. */
export function discardSiTefRolledBackPayments(
  _when?: string,
  _undone?: readonly { card_nsu?: string | null }[],
): AppThunk<Promise<boolean>> {
  throw new Error('discardSiTefRolledBackPayments is not filled in yet')
}
