import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleChange } from '@/type/SceneSale'
import type { SaleStatus } from '@/type/sale'

/** Stops the entry for something only the operator knows; its answer calls `confirmProduct` again. */
export function askForEntry(saleStatus: SaleStatus, data: SaleChange = {}): AppThunk<void> {
  return dispatch => {
    dispatch(updateSaleReducer({ ...data, saleStatus, interactiveHumanIn: '', interactiveHumanOut: '' }))
    dispatch(setLoading(false))
  }
}
