import { type AppThunk, HelperCashierMovement, showFastMessage } from '@/core'
import { updateSaleReducer } from '@/sale/engine'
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
