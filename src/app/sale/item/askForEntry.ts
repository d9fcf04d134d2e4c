import { type AppThunk, setLoading } from '@/core'
import { updateSaleReducer } from '@/sale/engine'
import type { SceneSaleState } from '@/type/SceneSale'
import * as status from '@/type/sale'

/** The data that a product may still lack before it can be a line, one status each. */
const ENTRY_QUESTIONS: ReadonlySet<status.SaleStatus | null> = new Set([
  status.STATUS_WAITING_PRODUCT_PRICE,
  status.STATUS_WAITING_FOR_BALANCE_READING,
  status.STATUS_WAITING_PRODUCT_WEIGHT,
  status.STATUS_WAITING_PRODUCT_QUANTITY,
  status.STATUS_WAITING_LABEL_WEIGHT_CHECK,
  status.STATUS_LABEL_WEIGHT_MISMATCH,
  status.STATUS_WAITING_PIZZA_ASSEMBLY,
  status.STATUS_WAITING_PRODUCT_COMPLEMENTS,
  status.STATUS_WAITING_PRODUCT_NOTE,
])

export const isEntryQuestion = (saleStatus: status.SaleStatus | null) => ENTRY_QUESTIONS.has(saleStatus)

/** Stops the entry for something only the operator knows; its answer calls `confirmProduct` again. */
export function askForEntry(saleStatus: status.SaleStatus, data: Partial<SceneSaleState> = {}): AppThunk<void> {
  return dispatch => {
    dispatch(updateSaleReducer({ ...data, saleStatus, interactiveHumanIn: '', interactiveHumanOut: '' }))
    dispatch(setLoading(false))
  }
}
