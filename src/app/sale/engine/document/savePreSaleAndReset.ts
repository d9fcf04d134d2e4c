import type { AppThunk } from '@/core'

export function savePreSaleAndReset(): AppThunk<Promise<void>> {
  throw new Error('savePreSaleAndReset is not filled in yet')
}
