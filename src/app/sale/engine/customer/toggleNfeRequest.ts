/*
 * Switches a sale between NF-e and coupon as long as no payment is entered. Turning the NF-e on
 * may lead to the CPF/CNPJ question or to the customer's registration, depending on what is still
 * missing.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { hasCompleteCustomerAddress } from '@/fiscal/rules/customerAddress'
import { hasForeignCnpjCustomer, isCpfCustomer, isNfeOnDemandEnabled } from '@/fiscal/rules/documentModel'
import { isNfeSale } from '@/fiscal/rules/isNfeSale'
import { openCustomerRegistration } from '@/payment/customer/openCustomerRegistration'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { OPERATION_SALE, STATUS_WAITING_CUSTOMER_CPFCNPJ } from '@/type/sale'

/** Switches between the coupon and an NF-e for this sale; an NF-e needs the customer's whole record. */
export function toggleNfeRequest(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const { customerCpfCnpj, selectedCustomer } = sale
    if (sale.operation !== OPERATION_SALE || !isNfeOnDemandEnabled(settings)) return
    if (sale.paymentList.length > 0) {
      showFastMessage('Cancele os pagamentos lançados para pedir a NF-e.', 'warning')
      return
    }
    const document = { customer_cpf_cnpj: customerCpfCnpj, total_document: sale.totalFinal }
    // A sale without a customer passes, because the number is asked for further down.
    if (customerCpfCnpj && !isCpfCustomer(document, settings) && !hasForeignCnpjCustomer(document, settings)) {
      showFastMessage('Este CPF/CNPJ não permite emitir NF-e nesta venda.', 'warning')
      return
    }

    if (isNfeSale(getState())) {
      // Back to the coupon: '65' with a customer in the sale, otherwise no fixed model.
      dispatch(updateSaleReducer({ saleNoteModel: customerCpfCnpj ? '65' : null }))
      return
    }
    // Set before the number is known; if the question is left without one,
    // clearNfeModelWithoutCustomer takes it back.
    dispatch(updateSaleReducer({ saleNoteModel: '55' }))
    if (!customerCpfCnpj) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ }))
    } else if (!hasCompleteCustomerAddress(selectedCustomer, customerCpfCnpj)) {
      // Uses the status from before the switch, so the registration knows which screen it was
      // opened from.
      const isPaying = isPaymentStatus(sale.saleStatus, sale.lastSaleStatus)
      await dispatch(openCustomerRegistration(customerCpfCnpj, isPaying ? 'payment' : 'product'))
    }
  }
}
