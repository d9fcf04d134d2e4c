/** The movements of the open cashier. This terminal does not list them yet, and says so. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { HelperCashierHistory } from '@/core/slices/HelperCashierHistory'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_MOVING_CASHIER } from '@/type/sale'

function refuse(): AppThunk<Promise<void>> {
  return async () => showFastMessage('As movimentações do caixa ainda não aparecem neste terminal.', 'warning')
}

export function openCashierHistory(): AppThunk<Promise<void>> {
  return refuse()
}

/** Goes back to the window of cash movements. */
export function closeCashierHistory(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_MOVING_CASHIER }))
    dispatch(HelperCashierHistory.updateReducer({ visible: false }))
  }
}

/** Prints the receipt of the selected movement again. */
export function reprintCashierHistoryMovement(): AppThunk<Promise<void>> {
  return refuse()
}

/** Takes the selected movement out of the open cashier. */
export function deleteCashierHistoryMovement(): AppThunk<Promise<void>> {
  return refuse()
}
