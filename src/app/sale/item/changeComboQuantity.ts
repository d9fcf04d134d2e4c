import type { AppThunk } from '@/core'
import type { ReductionInfo } from './confirmProductQuantity'

/** Sells more or fewer of a combo: its children are priced again. */
export function changeComboQuantity(
  _comboInstanceUuid: string,
  _delta: number,
  _permission: ReductionInfo | null = null,
): AppThunk<Promise<void>> {
  throw new Error('changeComboQuantity is not filled in yet')
}
