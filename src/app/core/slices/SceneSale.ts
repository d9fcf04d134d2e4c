import { saleReducer } from '@/sale/engine'
import { INITIAL_SALE_STATE, type SceneSaleState } from '@/type/SceneSale'
import type { SliceAction } from '../defineSlice'

/** Changed only through `updateSaleReducer`. */
export function SceneSale(state: SceneSaleState = INITIAL_SALE_STATE, action: SliceAction): SceneSaleState {
  return action.type === 'SCENE_SALE' ? saleReducer(state, action) : state
}
