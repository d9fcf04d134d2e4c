import type { AppThunk } from '@/core'

export function askPriorityType(): AppThunk<Promise<void>> {
  throw new Error('askPriorityType is not filled in yet')
}
