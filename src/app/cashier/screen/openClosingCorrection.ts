import { navigateTo } from '@/core/history'
import { SceneCashierOpenClose } from '@/core/slices/SceneCashierOpenClose'
import type { AppThunk } from '@/core/store'

/** Leads to the cashier scene, which then loads today's last closing. */
export function openClosingCorrection(): AppThunk {
  return dispatch => {
    dispatch(SceneCashierOpenClose.updateReducer({ pendingCorrection: true }))
    navigateTo('/CashierOpenClose')
  }
}
