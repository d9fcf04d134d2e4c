import type { AppThunk } from '@/core'
import type { SceneSaleState } from '@/type/SceneSale'

/** The one way to change the sale: merges the given fields. */
export function updateSaleReducer(_data: Partial<SceneSaleState>): AppThunk<Promise<void>> {
  throw new Error('updateSaleReducer is not filled in yet')
}
