import type { AppThunk } from '@/core'

/** Takes the weight typed for the product being entered. */
export function confirmProductWeight(_done?: () => void): AppThunk<Promise<void>> {
  throw new Error('confirmProductWeight is not filled in yet')
}
