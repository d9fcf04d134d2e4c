import type { AppThunk } from '@/core'
import type { UserRecord } from '@/type/database'
import type { CancelReason } from './cancellationRequest'

/** Cancels the sale on screen and gives back what its payments hold. */
export function cancelOpenSale(
  _permissionUser: Partial<UserRecord> | null,
  _reason: CancelReason | null = null,
  _options: { discardWithoutReversal?: boolean } = {},
): AppThunk<Promise<void>> {
  throw new Error('cancelOpenSale is not filled in yet')
}
