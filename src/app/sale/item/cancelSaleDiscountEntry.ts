import type { AppThunk } from '@/core'

export function cancelSaleDiscountEntry(): AppThunk<void> {
  throw new Error('cancelSaleDiscountEntry is not filled in yet')
}
