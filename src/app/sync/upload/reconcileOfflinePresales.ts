import type { AppThunk } from '@/core'

export function reconcileOfflinePresales(_full = false, _done?: () => void): AppThunk<Promise<true | undefined>> {
  throw new Error('reconcileOfflinePresales: not built yet')
}
