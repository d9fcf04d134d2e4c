import { showFastMessage } from '@/core/notice/showFastMessage'
import { HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Opens the window of cash movements, which this terminal does not have yet. */
export function openCashierMovement(): AppThunk<Promise<void>> {
  return async () => showFastMessage('Movimentar o caixa ainda não é possível neste terminal.', 'warning')
}

export function closeCashierMovement(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(HelperCashierMovement.updateReducer({ visible: false }))
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  }
}
