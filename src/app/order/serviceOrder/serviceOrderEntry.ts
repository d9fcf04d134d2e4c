import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Leaves the question for the number of a service order. */
export function cancelServiceOrderEntry(): AppThunk<Promise<void>> {
  return updateSaleReducer({
    saleStatus: STATUS_WAITING_PRODUCT,
    serviceOrderSupervisorId: null,
    interactiveHumanIn: '',
    interactiveHumanOut: '',
  })
}
