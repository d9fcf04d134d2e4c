import type { AppState, AppThunk } from '@/core/store'
import { getDocumentModel } from '@/fiscal/rules/documentModel'
// biome-ignore lint/suspicious/noImportCycles: the way to payment opens the registration, which leads back to it
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { OPERATION_SALE, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { openDeliveryCustomerSearch } from './openDeliveryCustomerSearch'

/** The sale in progress would be issued as an NF-e, which needs the customer's whole record. */
export function isNfeSale({ SceneSale: sale, HelperSettings: settings }: AppState): boolean {
  const document = { customer_cpf_cnpj: sale.customerCpfCnpj, total_document: sale.totalFinal }
  return sale.operation === OPERATION_SALE && getDocumentModel(document, settings, sale) === '55'
}

/** The customer's record is right: the sale goes on to where it was asked for. */
export function confirmRegisteredCustomer(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { createCustomerModalReason } = getState().SceneSale
    if (createCustomerModalReason === 'payment' || createCustomerModalReason === 'saleTotal') {
      await dispatch(goToPayment())
    } else {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    }
  }
}

/** Goes on without the customer's record, and so with a coupon. */
export function leaveCustomerRegistration(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { createCustomerModalReason: reason } = getState().SceneSale
    if (reason === 'delivery') {
      dispatch(openDeliveryCustomerSearch())
      return
    }
    if (isNfeSale(getState())) {
      dispatch(updateSaleReducer({ saleNoteModel: '65', customerNfeRequested: false, customerCnpjModel: '65' }))
    }
    if (reason === 'payment') await dispatch(goToPayment())
    else dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  }
}
