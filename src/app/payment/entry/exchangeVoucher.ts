import type { AppThunk } from '@/core'
import { updateSaleReducer } from '@/sale'
import type { SalePayment } from '@/type/SalePayment'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** Exchange vouchers are not taken here yet: the operator chooses another method. */
export function payWithExchangeVoucherDocument(_documentNumber: string): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PAYMENT_METHOD,
        interactiveError: 'Este terminal ainda não recebe vale-troca. Escolha outra forma de pagamento.',
      }),
    )
  }
}

/** Gives the voucher of a cancelled payment back; no payment holds one yet. */
export function releaseExchangeVoucherPayment(_payment: SalePayment): AppThunk<Promise<void>> {
  return async () => {}
}
