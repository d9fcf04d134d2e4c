import type { AppThunk } from '@/core/store'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/**
 * Payments that need to know who pays: accounts and cashback. This terminal does not take them yet, and says
 * so instead of recording a payment that nobody owes.
 */
function refusePayer(what: string): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(backToPaymentMethods())
    const interactiveError = `Este terminal ainda não recebe ${what}. Escolha outra forma de pagamento.`
    dispatch(updateSaleReducer({ interactiveError }))
  }
}

type Done = () => unknown

export const confirmCovenantCpfCnpj = (_cpfCnpj: string, _done?: Done) => refusePayer('pagamentos em convênio')
export const confirmCovenantPin = (_pin: string, _done?: Done) => refusePayer('pagamentos em convênio')
export const confirmCashbackCpfCnpj = (_cpfCnpj: string, _done?: Done) => refusePayer('cashback')
export const confirmPaymentCustomerCpfCnpj = (_cpfCnpj: string, _done?: Done) =>
  refusePayer('pagamentos com cliente identificado')
