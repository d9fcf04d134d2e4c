import type { AppThunk } from '@/core'

export function synchronizeDocument(_full = false, _done?: () => void): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizeDocument: not built yet')
}
