import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  OPERATION_BUDGET,
  OPERATION_SALE,
  STATUS_CONFIRMING_FINISH_DOCUMENT,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'

/** For a budget that is being written when the store gives up budgets: nobody could finish it any more. */
export function turnBudgetIntoSale(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { operation, idDocument, saleStatus, productList } = getState().SceneSale
    if (operation !== OPERATION_BUDGET || idDocument) return
    dispatch(
      updateSaleReducer({
        operation: OPERATION_SALE,
        // The budget only needed a yes, the sale needs its payment.
        ...(saleStatus === STATUS_CONFIRMING_FINISH_DOCUMENT && { saleStatus: STATUS_WAITING_PRODUCT }),
      }),
    )
    if (saleStatus === STATUS_WAITING_PAYMENT_METHOD) await dispatch(loadPaymentMethodList())
    if (productList.length > 0) {
      showFastMessage('Os orçamentos foram desativados. O orçamento atual continua como venda.', 'warning')
    }
  })
}
