/*
 * Keeps the returnables routine in one state: `activePage` chooses between in, out and history,
 * and each has its own list. The quantity is held as text.
 */
import { defineSlice } from '@/core/defineSlice'
import type { ProductRecord } from '@/type/database'
import type { ReturnableLine, ReturnableRecord } from '@/type/orders'

export const SceneRoutineReturnable = defineSlice('SCENE_ROUTINE_RETURNABLE', {
  activePage: 'in' as 'in' | 'out' | 'history',
  product: null as ProductRecord | null,
  plucode: '',
  quantity: '',
  note: '',
  productListIn: [] as ReturnableLine[],
  sequential: '',
  productListOut: [] as ReturnableRecord[],
  historyData: [] as ReturnableRecord[],
  loadingHistoryData: false,
  filterDate: '',
})
