import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SalePayment } from '@/type/SalePayment'

/** Deposits of customer orders are not taken here yet: the operator chooses another method. */
export function startCustomerOrderPayment(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(
      updateSaleReducer({
        interactiveError: 'Este terminal ainda não usa o sinal de encomendas. Escolha outra forma de pagamento.',
      }),
    )
  }
}

/** Gives the deposit of a cancelled payment back; no payment holds one yet. */
export function cancelCustomerOrderPayment(_payment: SalePayment): AppThunk<Promise<void>> {
  return async () => {}
}
