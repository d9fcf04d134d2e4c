import { defineSlice } from '@/core/defineSlice'

const INITIAL_STATE = {
  ifoodOrderList: [] as unknown[],
  selectedIFoodOrder: null as unknown,
  orderListFilterStatus: '',
  orderListSearch: '',
  searchedOrderKeys: [] as string[],
}

export const SceneIFoodManager = defineSlice('SCENE_IFOODMANAGER', INITIAL_STATE, (state, data) => {
  const next = { ...state, ...data }
  // The selected order may be missing from the newly filtered list.
  return next.orderListFilterStatus === state.orderListFilterStatus ? next : { ...next, selectedIFoodOrder: null }
})
