/*
 * Ends the step in which the operator types an amount for the next product. Both ways out empty
 * the input line and go back to waiting for a product; confirming leaves the amount in the state,
 * cancelling wipes it with its permission user.
 */
import type { AppThunk } from '@/core/store'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

const MAX_DIGITS = 6

/** Arms the sale by value: the next product takes the amount that was typed. */
export function confirmTotalValueEntry(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const value = Number(getState().SceneSale.productTotalValue ?? 0)
    // Counts digits after rounding: 999999.4 becomes 999999 and passes, 999999.5 becomes 1000000
    // and is refused.
    if (String(Math.round(value)).length > MAX_DIGITS) {
      dispatch(updateSaleReducer({ interactiveError: 'Valor inválido para o item' }))
    } else if (value > 0) {
      dispatch(setInteractiveHuman(''))
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    } else {
      dispatch(updateSaleReducer({ interactiveError: 'Informe o valor do item' }))
    }
  }
}

export function cancelTotalValueEntry(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(setInteractiveHuman(''))
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRODUCT,
        productTotalValue: null,
        productTotalValuePermissionUser: null,
      }),
    )
  }
}
