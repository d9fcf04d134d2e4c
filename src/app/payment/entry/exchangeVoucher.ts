import type { AppThunk } from '@/core'
import { backToPaymentMethods, updateSaleReducer } from '@/sale'
import type { SalePayment } from '@/type/SalePayment'

/** Exchange vouchers are not taken here yet: the operator chooses another method. */
export function payWithExchangeVoucherDocument(_documentNumber: string): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(backToPaymentMethods())
    const interactiveError = 'Este terminal ainda não recebe vale-troca. Escolha outra forma de pagamento.'
    dispatch(updateSaleReducer({ interactiveError }))
  }
}

/** Gives the voucher of a cancelled payment back; no payment holds one yet. */
export function releaseExchangeVoucherPayment(_payment: SalePayment): AppThunk<Promise<void>> {
  return async () => {}
}
