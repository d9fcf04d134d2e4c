import type { AppThunk } from '@/core'
import { updateSaleReducer } from '@/sale/engine'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** Looks up who pays by covenant. */
export function confirmCovenantCustomer(_cpfcnpj: string): AppThunk<Promise<void>> {
  return refuse('O pagamento por convênio ainda não está disponível neste caixa.')
}

/** Looks up whose cashback pays. */
export function confirmCashbackCustomer(_cpfcnpj: string): AppThunk<Promise<void>> {
  return refuse('O pagamento com cashback ainda não está disponível neste caixa.')
}

/** Looks up the customer whom a payment method requires. */
export function confirmPaymentCustomer(_cpfcnpj: string): AppThunk<Promise<void>> {
  return refuse('O pagamento com cliente identificado ainda não está disponível neste caixa.')
}

function refuse(interactiveError: string): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, interactiveError }))
  }
}
