import { defineSlice } from '@/core/defineSlice'

export const SceneRoutineReturnable = defineSlice('SCENE_ROUTINE_RETURNABLE', {
  activePage: 'in',
  product: null as unknown,
  plucode: '',
  quantity: '',
  note: '',
  productListIn: [] as unknown[],
  sequential: '',
  productListOut: [] as unknown[],
  historyData: [] as unknown[],
  loadingHistoryData: false,
  filterDate: '',
})
