import type { AppThunk } from '@/core'

/** Who allowed the reduction of a line's quantity, and why. */
export interface ReductionInfo {
  iduserpermission: string | null
  cancelReason: { code: string; label: string; description?: string } | null
}

/** Takes the quantity typed for the product being entered, or for the line being edited. */
export function confirmProductQuantity(
  _done?: () => void,
  _info: ReductionInfo | null = null,
): AppThunk<Promise<void>> {
  throw new Error('confirmProductQuantity is not filled in yet')
}
