import type { AppThunk } from '@/core'

export function synchronizeVerantisCancellation(
  _full = false,
  _done?: () => void,
): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizeVerantisCancellation: not built yet')
}
