/** Where the customer search leads: by what it was opened for. */

import { dialogConfirm, dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { hasCompleteCustomerAddress } from '@/fiscal/rules/customerAddress'
import { isNfeSale } from '@/fiscal/rules/isNfeSale'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { confirmBillPaymentCpfCnpj } from '@/payment/bills/customerBills'
import { confirmCovenantCpfCnpj } from '@/payment/entry/covenantPayment'
import { confirmCashbackCpfCnpj, confirmPaymentCustomerCpfCnpj } from '@/payment/entry/identifiedPayers'
import { getCustomerPriceListId } from '@/payment/pricing/priceLists'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { Customer, SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { askDocumentModel } from './askDocumentModel'
import { closeDeliveryCustomerSearch, reviewDeliveryCustomer } from './deliveryCustomer'
import { openCustomerRegistration, type RegistrationReason } from './openCustomerRegistration'
import { setSaleCustomer } from './setSaleCustomer'

/** The questions that the chosen customer's CPF/CNPJ answers. */
const ANSWERS: { [Status in is.SaleStatus]?: (cpfCnpj: string, customer: Customer) => AppThunk<Promise<void>> } = {
  [is.STATUS_WAITING_CASHBACK_CPFCNPJ]: confirmCashbackCpfCnpj,
  [is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ]: confirmPaymentCustomerCpfCnpj,
  [is.STATUS_WAITING_COVENANT_CPFCNPJ]: confirmCovenantCpfCnpj,
  // Takes the number alone; the other confirmations also receive the customer's record.
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT]: cpfCnpj => confirmBillPaymentCpfCnpj(cpfCnpj),
}

/**
 * The step from which the search was opened; when none is recorded, the sale waits for a product.
 */
const getOrigin = ({ lastSaleStatus }: SceneSaleState) => lastSaleStatus ?? is.STATUS_WAITING_PRODUCT

/**
 * A delivery search goes back to the management of the pre-sales, any other to the step it came
 * from. The customer of the sale is not touched here.
 */
export function closeCustomerSearch(): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    if (sale.customerSearchReason === 'delivery') return dispatch(closeDeliveryCustomerSearch())
    return dispatch(updateSaleReducer({ saleStatus: getOrigin(sale) }))
  }
}

/**
 * Acts only while the search is open, so a second click that arrives after the status has moved on
 * does nothing. A delivery comes first, then a question that waits for a CPF/CNPJ, and only then
 * is the customer offered to the sale itself.
 */
export function chooseSearchedCustomer(customer: Customer | undefined): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    if (!customer || sale.saleStatus !== is.STATUS_SEARCHING_CUSTOMER) return
    if (sale.customerSearchReason === 'delivery') return dispatch(reviewDeliveryCustomer(customer))

    const answer = ANSWERS[getOrigin(sale)]
    if (answer) {
      // Back in the question first: a refusal is shown on its prompt line.
      dispatch(closeCustomerSearch())
      // A customer without CPF/CNPJ is identified by his reference, such as '1007'; with neither,
      // the confirmation gets an empty text and has to deal with it.
      return dispatch(answer(customer.cpfcnpj || customer.reference || '', customer))
    }
    if (hasPricesOfAnother(sale, customer)) {
      const text =
        'A venda já possui preços negociados de outro cliente. Para manter os valores corretos, inicie uma nova venda antes de trocar o cliente.'
      return dispatch(dialogShow({ title: 'Cliente não alterado', text }))
    }
    // The dialog shows its text as markup, so the name is escaped before it goes between the tags.
    const question = `Deseja adicionar o cliente <b>${escapeHtml(customer.name ?? '')}</b> à venda atual?`
    dispatch(dialogConfirm('Adicionar cliente à venda', question, () => dispatch(attachCustomer(customer))))
  }
}

/**
 * True when a line that is not cancelled stands in a sale that already has a list, and the new
 * customer's list is another. With list A in the sale, a customer of list B or of no list is
 * refused and another one of list A is accepted; a sale without a list or without valid lines
 * takes anybody.
 */
const hasPricesOfAnother = ({ productList, customerPriceListId }: SceneSaleState, customer: Customer) =>
  productList.some(line => !line.cancelled) &&
  Boolean(customerPriceListId) &&
  customerPriceListId !== getCustomerPriceListId(customer)

function attachCustomer(customer: Customer): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    // Kept from before the customer is set, since it is needed twice: as the status to return to,
    // and below to tell whether the sale was already at the payment.
    const saleStatus = getOrigin(getState().SceneSale)
    try {
      await dispatch(setSaleCustomer(customer, { saleStatus }))
    } catch (error) {
      // A failure is reported but does not stop the flow: the document question and the steps
      // after it still follow.
      const message = `Erro ao aplicar tabela de preço do cliente: ${getErrorMessage(error)}`
      reportCaughtError('medium', 'customer-price-list', message, error)
    }
    const goOn = goOnWithCustomer(saleStatus === is.STATUS_WAITING_PAYMENT_METHOD)
    // A return is not asked for a document model; it goes directly to the check of the
    // registration.
    const isReturn = getState().SceneSale.operation === is.OPERATION_SALE_RETURN
    await dispatch(isReturn ? goOn : askDocumentModel(goOn))
  })
}

/**
 * Runs after the document question, when the model is known. If the registration opens, this ends
 * here and the payment is not entered; the reason passed along tells the registration which step
 * it interrupted.
 */
function goOnWithCustomer(isPaying: boolean): AppThunk<Promise<void>> {
  return runSaleCommand(async dispatch => {
    if (await dispatch(requireNfeCustomerRegistration(isPaying ? 'payment' : 'product'))) return
    // The way to the payment once more: this customer has other prices, and may be too young for alcohol.
    if (isPaying) await dispatch(goToPayment())
  })
}

/** Opens the registration when the sale gets an NF-e and the customer's record would not do for it. */
function requireNfeCustomerRegistration(reason: RegistrationReason): AppThunk<Promise<boolean>> {
  // True means that the registration has taken over and the caller must stop. A sale without an
  // NF-e, without a CPF/CNPJ or with a complete address answers false and goes on.
  return async (dispatch, getState) => {
    const { customerCpfCnpj, selectedCustomer } = getState().SceneSale
    if (!isNfeSale(getState()) || !customerCpfCnpj || hasCompleteCustomerAddress(selectedCustomer, customerCpfCnpj))
      return false
    await dispatch(openCustomerRegistration(customerCpfCnpj, reason))
    return true
  }
}
