/*
 * Hands `SCENE_SALE` actions to `saleReducer`; any other action gets the same state object back,
 * so it causes no change.
 */
import type { SliceAction } from '@/core/defineSlice'
import { saleReducer } from '@/sale/state/saleReducer'
import { INITIAL_SALE_STATE, type SceneSaleState } from '@/type/SceneSale'

/** Changed only through `updateSaleReducer`. */
export function SceneSale(state: SceneSaleState = INITIAL_SALE_STATE, action: SliceAction): SceneSaleState {
  return action.type === 'SCENE_SALE' ? saleReducer(state, action) : state
}
