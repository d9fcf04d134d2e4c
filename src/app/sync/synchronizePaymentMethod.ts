/*
 * Throws when called, so no thunk is ever handed back.
 */
import type { AppThunk } from '@/core'

export function synchronizePaymentMethod(_full = false, _done?: () => void): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizePaymentMethod: not built yet')
}
