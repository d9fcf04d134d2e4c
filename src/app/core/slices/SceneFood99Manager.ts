/*
 * Holds the 99Food orders, their filter and search, and the ids of orders awaiting an action.
 */
import { defineSlice } from '@/core/defineSlice'
import type { Food99OrderRecord } from '@/type/database'

const INITIAL_STATE = {
  food99OrderList: [] as Food99OrderRecord[],
  selectedFood99Order: null as Food99OrderRecord | null,
  orderListFilterStatus: '',
  orderListSearch: '',
  orderIdToCancel: null as string | null,
  orderIdToCancelItems: null as string | null,
  orderIdToAnswerCancellation: null as string | null,
  orderIdToAnswerRefund: null as string | null,
}

/**
 * A new filter status clears the selection, even one passed in the same update, so selecting an
 * order has to follow the filter change. A new search text keeps it.
 */
export const SceneFood99Manager = defineSlice('SCENE_FOOD99MANAGER', INITIAL_STATE, (state, data) => {
  const next = { ...state, ...data }
  // The selected order may be missing from the newly filtered list.
  return next.orderListFilterStatus === state.orderListFilterStatus ? next : { ...next, selectedFood99Order: null }
})
