import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Takes the CPF/CNPJ typed for fidelity and VIP prices; the sale goes on without them here. */
export function confirmFidelityCpfCnpj(cpfCnpj: string, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!cpfCnpj) return
    done()
    await dispatch(skipFidelityCpfCnpj())
    showFastMessage('Este caixa ainda não consulta a fidelidade e os preços VIP.', 'warning')
  }
}

/** Goes on without identifying the customer, back to the payment when the question came from there. */
export function skipFidelityCpfCnpj(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isPaymentNext = getState().SceneSale.nextSaleStatus === STATUS_WAITING_PAYMENT_METHOD
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, interactiveHumanIn: '', interactiveHumanOut: '' }))
    if (isPaymentNext) await dispatch(goToPayment())
  }
}
