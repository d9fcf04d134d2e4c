/*
 * Stops a discount or surcharge on the sale while a service order is loaded. Without one the thunk
 * returns false and changes nothing; with one it sets the error text, leaves the adjustment prompt
 * if the sale is in it, and returns true for the caller to act on.
 */
import type { AppThunk } from '@/core/store'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_SALE_DISCOUNT,
  STATUS_WAITING_SALE_SURCHARGE,
} from '@/type/sale'

/** True, and the operator knows why, when a service order is loaded: its prices are agreed. */
export function refuseSaleAdjustmentWithServiceOrder(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { serviceOrder, saleStatus, lastSaleStatus } = getState().SceneSale
    if (!serviceOrder) return false
    dispatch(setInteractiveHuman(''))
    const interactiveError = 'Com uma OS carregada não é possível aplicar desconto ou acréscimo na venda.'
    dispatch(updateSaleReducer({ interactiveError }))
    if (saleStatus === STATUS_WAITING_SALE_DISCOUNT || saleStatus === STATUS_WAITING_SALE_SURCHARGE) {
      // A sale that was taking products before the prompt goes back to them; any other earlier
      // status leads to the payment method.
      const isFromItems = lastSaleStatus === STATUS_WAITING_PRODUCT
      dispatch(updateSaleReducer({ saleStatus: isFromItems ? STATUS_WAITING_PRODUCT : STATUS_WAITING_PAYMENT_METHOD }))
    }
    return true
  }
}
