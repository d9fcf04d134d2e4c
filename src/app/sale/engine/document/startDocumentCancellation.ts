import { dialogConfirm } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SEARCHING_DOCUMENT_CANCELATION } from '@/type/sale'
import { isCashierRuleActive } from './checkDocumentCancellation'
import { searchDocuments } from './searchDocuments'

/** Opens the search for the document to cancel; one that is meant is found by its number. */
export function startDocumentCancellation(documentNumber = ''): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (isCashierRuleActive(getState()) && !(await getOpenCashierControl(getState()))) {
      const text = 'Só é possível cancelar vendas do caixa aberto atual. Abra o caixa para efetuar um cancelamento.'
      dispatch(dialogConfirm('Caixa fechado', text))
      return
    }
    // What another search found must not stay highlighted in this one.
    const nothingFound = { searchDocumentResult: [], searchDocumentSelectedIndex: null }
    const saleStatus = STATUS_SEARCHING_DOCUMENT_CANCELATION
    // In one change: a sale scene that opens now goes on with both.
    dispatch(updateSaleReducer({ ...nothingFound, saleStatus, ...(documentNumber && lineFields(documentNumber)) }))
    await dispatch(searchDocuments())
  }
}
