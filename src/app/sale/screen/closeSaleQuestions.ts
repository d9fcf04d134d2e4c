import { dialogRemove } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'

/** Whoever leaves the sale answers none of its questions; all other dialogs stay until they are read. */
export function closeSaleQuestions(): AppThunk {
  return (dispatch, getState) => {
    dispatch(valueGetterHide())
    for (const { belongsToSale, dialogId } of getState().HelperDialog.dialogs) {
      if (belongsToSale) dispatch(dialogRemove(dialogId))
    }
  }
}
