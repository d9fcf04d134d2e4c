/*
 * Holds the iFood orders with their filter, search and selection.
 */
import { defineSlice } from '@/core/defineSlice'
import type { IFoodOrderRecord } from '@/type/database'

const INITIAL_STATE = {
  ifoodOrderList: [] as IFoodOrderRecord[],
  selectedIFoodOrder: null as IFoodOrderRecord | null,
  orderListFilterStatus: '',
  orderListSearch: '',
  searchedOrderKeys: [] as string[],
}

/**
 * The status is compared after merging, so passing the same filter again keeps the selection,
 * while a different one clears it.
 */
export const SceneIFoodManager = defineSlice('SCENE_IFOODMANAGER', INITIAL_STATE, (state, data) => {
  const next = { ...state, ...data }
  // The selected order may be missing from the newly filtered list.
  return next.orderListFilterStatus === state.orderListFilterStatus ? next : { ...next, selectedIFoodOrder: null }
})
