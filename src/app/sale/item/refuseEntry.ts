import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { resetProduct } from './resetProduct'
import { NOTICE_MS } from './scanQueue'

/** Ends the entry and tells the operator why. The text is markup. `name` is the refused product's. */
export function refuseEntry(message: string, name?: string): AppThunk<void> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const product = name ?? SceneSale.product?.name
    dispatch(resetProduct())
    dispatch(updateSaleReducer({ interactiveError: message }))
    // At the keyboard counter the next key wipes the message off the prompt, and nobody has read it.
    if (HelperSettings.general.saleModel !== SALEMODEL_TRADITIONAL) return
    showFastMessage(product ? `${escapeHtml(product)}: ${message}` : message, 'warning', NOTICE_MS)
  }
}
