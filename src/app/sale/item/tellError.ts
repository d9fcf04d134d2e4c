import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { NOTICE_MS } from './scanQueue'

/** Tells the operator what went wrong, also one who types on. The text is markup. `name` is the product's that it is about. */
export function tellError(message: string, name?: string): AppThunk<void> {
  return (dispatch, getState) => {
    dispatch(updateSaleReducer({ interactiveError: message }))
    // At the keyboard counter the next key wipes the message off the prompt, and nobody has read it.
    if (getState().HelperSettings.general.saleModel !== SALEMODEL_TRADITIONAL) return
    showFastMessage(name ? `${escapeHtml(name)}: ${message}` : message, 'warning', NOTICE_MS)
  }
}
