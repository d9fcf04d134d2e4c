import { defineSlice } from '@/core/defineSlice'

export const HelperCashierHistory = defineSlice('HELPER_CASHIERHISTORY', {
  data: [] as unknown[],
  visible: false,
  activeRowIndex: null as number | null,
})
