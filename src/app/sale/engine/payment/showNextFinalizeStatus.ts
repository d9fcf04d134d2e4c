import type { AppThunk } from '@/core'

export function showNextFinalizeStatus(): AppThunk<Promise<void>> {
  throw new Error('showNextFinalizeStatus is not filled in yet')
}
