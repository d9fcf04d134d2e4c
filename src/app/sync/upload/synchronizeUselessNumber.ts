import type { AppThunk } from '@/core'

export function synchronizeUselessNumber(_full = false, _done?: () => void): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizeUselessNumber: not built yet')
}
