import type { AppThunk } from '@/core'

/** Gives the whole sale a discount. */
export function applySaleDiscount(_value: number, _done?: () => void): AppThunk<Promise<void>> {
  throw new Error('applySaleDiscount is not filled in yet')
}
