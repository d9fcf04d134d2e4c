/*
 * Opens the cancellation search with an empty result and fills it at once, unless the cashier rule
 * applies and no cashier is open: then a dialog explains why and the screen stays as it is.
 */
import { dialogConfirm } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SEARCHING_DOCUMENT_CANCELATION } from '@/type/sale'
import { isCashierRuleActive } from './checkDocumentCancellation'
import { searchDocuments } from './searchDocuments'

/** Opens the search for the document to cancel. */
export function startDocumentCancellation(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (isCashierRuleActive(getState()) && !(await getOpenCashierControl(getState()))) {
      const text = 'Só é possível cancelar vendas do caixa aberto atual. Abra o caixa para efetuar um cancelamento.'
      dispatch(dialogConfirm('Caixa fechado', text))
      return
    }
    // What another search found must not stay highlighted in this one.
    const nothingFound = { searchDocumentResult: [], searchDocumentSelectedIndex: null }
    // The status goes first because `searchDocuments` reads it to choose its filter, and drops its
    // answer if the status changes meanwhile.
    dispatch(updateSaleReducer({ ...nothingFound, saleStatus: STATUS_SEARCHING_DOCUMENT_CANCELATION }))
    await dispatch(searchDocuments())
  }
}
