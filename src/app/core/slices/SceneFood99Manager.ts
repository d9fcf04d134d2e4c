import { defineSlice } from '@/core/defineSlice'

const INITIAL_STATE = {
  food99OrderList: [] as unknown[],
  selectedFood99Order: null as unknown,
  orderListFilterStatus: '',
  orderListSearch: '',
  orderIdToCancel: null as string | null,
  orderIdToCancelItems: null as string | null,
  orderIdToAnswerCancellation: null as string | null,
  orderIdToAnswerRefund: null as string | null,
}

export const SceneFood99Manager = defineSlice('SCENE_FOOD99MANAGER', INITIAL_STATE, (state, data) => {
  const next = { ...state, ...data }
  // The selected order may be missing from the newly filtered list.
  return next.orderListFilterStatus === state.orderListFilterStatus ? next : { ...next, selectedFood99Order: null }
})
