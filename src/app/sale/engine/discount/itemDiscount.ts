import type { AppThunk } from '@/core'

/** Gives the selected line, or its combo, an operator discount. */
export function applyItemDiscount(_value: number | null = null, _done?: () => void): AppThunk<Promise<void>> {
  throw new Error('applyItemDiscount is not filled in yet')
}

export function cancelItemDiscountEntry(): AppThunk<Promise<void>> {
  throw new Error('cancelItemDiscountEntry is not filled in yet')
}
