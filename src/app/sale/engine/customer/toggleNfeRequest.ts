import type { AppThunk } from '@/core'

/** Switches between the coupon and an NF-e for this sale. */
export function toggleNfeRequest(): AppThunk<Promise<void>> {
  throw new Error('toggleNfeRequest is not filled in yet')
}
