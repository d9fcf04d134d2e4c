import type { AppThunk } from '@/core'

export function askConsumptionType(): AppThunk<Promise<void>> {
  throw new Error('askConsumptionType is not filled in yet')
}
