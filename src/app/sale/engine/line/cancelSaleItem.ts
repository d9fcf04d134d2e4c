import type { AppThunk } from '@/core'
import type { UserRecord } from '@/type/database'

/** Cancels a line, or the combo it belongs to, once a permission and a reason are there. */
export function cancelSaleItem(
  _index: number | null,
  _keepCancelled = true,
  _lineUuid: string | null = null,
  _permissionUser: UserRecord | null = null,
): AppThunk<Promise<void>> {
  throw new Error('cancelSaleItem is not filled in yet')
}
