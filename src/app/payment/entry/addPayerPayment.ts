import type { AppThunk } from '@/core/store'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_VERIFYING_COVENANT_CPFCNPJ } from '@/type/sale'
import { addPayment } from './addPayment'
import type { PayerData } from './payerData'

/** Records the payment of a confirmed payer. A refused one leads back to the methods: no key leaves the verification. */
export function addPayerPayment(payer: PayerData): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if ((await dispatch(addPayment(payer))) !== false) return
    const { saleStatus, interactiveError } = getState().SceneSale
    if (saleStatus !== STATUS_VERIFYING_COVENANT_CPFCNPJ) return
    await dispatch(backToPaymentMethods())
    dispatch(updateSaleReducer({ interactiveError }))
  }
}
