import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { isNfeSale } from '@/fiscal/rules/isNfeSale'
// biome-ignore lint/suspicious/noImportCycles: the way to payment opens the registration, which leads back to it
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { openDeliveryCustomerSearch } from './openDeliveryCustomerSearch'

/** Leaves the registration without saving. A sale that is being paid goes on with a coupon: an NF-e needs the record. */
export function leaveCustomerRegistration(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { createCustomerModalReason: reason } = getState().SceneSale
    if (reason === 'delivery') return dispatch(openDeliveryCustomerSearch())
    if (reason !== 'payment') return dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    if (isNfeSale(getState())) {
      dispatch(updateSaleReducer({ saleNoteModel: '65', customerNfeRequested: false, customerCnpjModel: '65' }))
      showFastMessage('Sem o cadastro não há NF-e: a venda segue com cupom (NFC-e).', 'warning')
    }
    await dispatch(goToPayment())
  }
}
