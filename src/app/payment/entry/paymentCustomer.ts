/*
 * Settles whose CPF/CNPJ goes with a payment whose method needs one. One thunk hands the number
 * that the sale already holds to the confirmation that fits the method; the other moves the sale
 * to the status in which a number is asked. Both look up the selected method in the state when
 * they run.
 */
import type { AppThunk } from '@/core/store'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  type SaleStatus,
  STATUS_WAITING_CASHBACK_CPFCNPJ,
  STATUS_WAITING_COVENANT_CPFCNPJ,
  STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_PAYMENT_METHOD,
} from '@/type/sale'
import { confirmCovenantCpfCnpj } from './covenantPayment'
import { confirmCashbackCpfCnpj, confirmPaymentCustomerCpfCnpj } from './identifiedPayers'

/**
 * Without a selection the index becomes -1, which finds nothing, so callers have to allow for a
 * missing method.
 */
const getSelectedMethod = ({ paymentMethodList, selectedPaymentMethodIndex }: SceneSaleState) =>
  paymentMethodList[selectedPaymentMethodIndex ?? -1]

/** The CPF/CNPJ that the sale already knows also pays. */
export function reusePaymentCustomerCpfCnpj(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale } = getState()
    const method = getSelectedMethod(SceneSale)
    const documentCpfCnpj = SceneSale.customerCpfCnpj ?? ''
    const anyCpfCnpj = documentCpfCnpj || formatCpfCnpj(SceneSale.customerCpfCnpjPromotion ?? '')
    // The type goes before requirecustomer, so a covenant that also requires a customer still
    // takes the covenant's path. Cashback gets only the sale's own number: where just the
    // promotion has one, it is handed an empty string.
    if (method?.type === 'covenant') await dispatch(confirmCovenantCpfCnpj(anyCpfCnpj))
    else if (method?.type === 'cashback') await dispatch(confirmCashbackCpfCnpj(documentCpfCnpj))
    else if (method?.requirecustomer) await dispatch(confirmPaymentCustomerCpfCnpj(anyCpfCnpj))
  }
}

/** Somebody else pays: asks for his CPF/CNPJ. */
export function askPaymentCustomerCpfCnpj(): AppThunk<void> {
  return (dispatch, getState) => {
    const method = getSelectedMethod(getState().SceneSale)
    const byType: Record<string, SaleStatus> = {
      covenant: STATUS_WAITING_COVENANT_CPFCNPJ,
      cashback: STATUS_WAITING_CASHBACK_CPFCNPJ,
    }
    const otherwise = method?.requirecustomer ? STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ : STATUS_WAITING_PAYMENT_METHOD
    // Only a type outside the table falls through to requirecustomer; without a method the sale
    // returns to the choice of methods.
    const saleStatus = byType[method?.type ?? ''] ?? otherwise
    dispatch(updateSaleReducer({ saleStatus }))
  }
}
