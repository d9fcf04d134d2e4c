/*
 * Throws as soon as it is called, before dispatch gets a thunk.
 */
import type { AppThunk } from '@/core'

export function synchronizeDocumentCancellation(
  _full = false,
  _done?: () => void,
): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizeDocumentCancellation: not built yet')
}
