import type { AppThunk } from '@/core'
import type { UserRecord } from '@/type/database'

/** Cancels all lines of a sold combo, once somebody who may has allowed it. */
export function requestComboCancellation(
  _comboInstanceUuid: string,
  _permissionUser: UserRecord | null = null,
): AppThunk<Promise<void>> {
  throw new Error('requestComboCancellation is not filled in yet')
}
