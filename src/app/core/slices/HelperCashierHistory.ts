import { defineSlice } from '@/core/defineSlice'
import type { CashierControlMovementRecord } from '@/type/database'

/** A movement with the present name of its payment method. */
export type CashierHistoryRow = CashierControlMovementRecord & { paymentmethod?: string }

export const HelperCashierHistory = defineSlice('HELPER_CASHIERHISTORY', {
  data: [] as CashierHistoryRow[],
  visible: false,
  activeRowIndex: null as number | null,
})
