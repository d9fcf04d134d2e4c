import type { AppThunk } from '@/core'

/** Gives the selected line an operator surcharge. */
export function applyItemSurcharge(_value: number | null = null, _done?: () => void): AppThunk<Promise<void>> {
  throw new Error('applyItemSurcharge is not filled in yet')
}

export function cancelItemSurchargeEntry(): AppThunk<Promise<void>> {
  throw new Error('cancelItemSurchargeEntry is not filled in yet')
}
