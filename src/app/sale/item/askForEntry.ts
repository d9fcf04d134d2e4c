import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleChange } from '@/type/SceneSale'
import type { SaleStatus } from '@/type/sale'

/** Stops the entry for something only the operator knows; its answer calls `confirmProduct` again. */
export function askForEntry(saleStatus: SaleStatus, data: SaleChange = {}): AppThunk<Promise<void>> {
  return updateSaleReducer({ ...data, saleStatus, interactiveHumanIn: '', interactiveHumanOut: '' })
}
