import type { AppThunk } from '@/core'

/** Spreads a promotion of the whole sale over its lines. */
export function applySalePromotionValue(
  _value: number,
  _addToCurrent = false,
  _label: string | null = null,
): AppThunk<Promise<void>> {
  throw new Error('applySalePromotionValue is not filled in yet')
}
