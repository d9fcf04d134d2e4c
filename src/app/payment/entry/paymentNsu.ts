/*
 * Takes the NSU typed for a payment and carries the sale to its next step. An accepted number is
 * put in the sale first; then the payment is either recorded or held until it is settled who pays.
 */
import type { AppThunk } from '@/core/store'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  SALEMODEL_SELFCHECKOUT,
  STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
} from '@/type/sale'
import { addPayment } from './addPayment'
import { normalizeNsu } from './normalizeNsu'

/** Takes the number on the receipt of a stand-alone card machine. */
export function confirmPaymentNsu(text: string, done: () => void = () => {}): AppThunk<Promise<void>> {
  return async dispatch => {
    const paymentCardNsu = normalizeNsu(text)
    // Three spaces, for example, normalize to an empty string. This is refused before done runs,
    // so the caller does not take the step as finished.
    if (!paymentCardNsu) {
      dispatch(updateSaleReducer({ interactiveError: 'Informe o NSU do comprovante' }))
      return
    }
    done()
    dispatch(setInteractiveHuman(''))
    // Stored before going on, because the next step gets no number as an argument.
    dispatch(updateSaleReducer({ paymentCardNsu }))
    await dispatch(continuePaymentAfterNsu())
  }
}

/** Asks who pays, for a method that must know it, else records the payment. */
export function continuePaymentAfterNsu(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const method = sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]
    // A self-checkout records the payment at once, even if the method requires a customer. A
    // missing method goes to addPayment too.
    if (!method?.requirecustomer || settings.general.saleModel === SALEMODEL_SELFCHECKOUT) {
      await dispatch(addPayment())
      return
    }
    const isCustomerKnown = Boolean(sale.customerCpfCnpj || sale.customerCpfCnpjPromotion)
    dispatch(
      updateSaleReducer({
        saleStatus: isCustomerKnown
          ? STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ
          : STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
      }),
    )
  }
}
