/*
 * Throws when called, so no thunk is ever handed back.
 */
import type { AppThunk } from '@/core'

export function synchronizeProduct(_full = false, _done?: () => void): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizeProduct: not built yet')
}
