import type { AppThunk } from '@/core'

/** Takes the price typed for the product being entered, or for the line being edited. */
export function confirmProductPrice(_done?: () => void): AppThunk<Promise<void>> {
  throw new Error('confirmProductPrice is not filled in yet')
}
