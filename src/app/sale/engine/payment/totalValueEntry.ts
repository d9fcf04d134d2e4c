import type { AppThunk } from '@/core'

/** Arms the sale by value: the next product takes the amount typed. */
export function confirmTotalValueEntry(): AppThunk<Promise<void>> {
  throw new Error('confirmTotalValueEntry is not filled in yet')
}

export function cancelTotalValueEntry(): AppThunk<Promise<void>> {
  throw new Error('cancelTotalValueEntry is not filled in yet')
}
