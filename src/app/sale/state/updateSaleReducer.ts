import type { AppThunk } from '@/core/store'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import type { SaleChange, SceneSaleState } from '@/type/SceneSale'
import type { SaleAction } from './saleReducer'

/** The one way to change the sale: merges the given fields, at once. */
export function updateSaleReducer(data: SaleChange): AppThunk<Promise<void>> {
  return replaceSale(data)
}

/** Takes a sale that comes whole: a new one, or one that was stored. */
export function replaceSale(data: Partial<SceneSaleState>): AppThunk<Promise<void>> {
  return async dispatch => {
    const action: SaleAction = {
      type: 'SCENE_SALE',
      data,
      payload: { now: trustedNow(), attemptId: crypto.randomUUID() },
    }
    dispatch(action)
  }
}
