import type { AppState, AppThunk } from '@/core/store'
import { hasCompleteCustomerAddress } from '@/fiscal/rules/customerAddress'
import { IDENTIFIED_TOTAL, isCpfNfeWanted } from '@/fiscal/rules/documentModel'
import { isNfeSale } from '@/fiscal/rules/isNfeSale'
import { isSaleReturnWithNfe } from '@/sale/engine/document/isSaleReturnWithNfe'
import { hasAlcoholicProduct } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { type SaleStatus, STATUS_WAITING_CUSTOMER_CPFCNPJ, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** When a sale needs its customer. */

type SaleWithSettings = Pick<AppState, 'SceneSale' | 'HelperSettings'>

/** The sale holds alcohol and the shop wants to know who buys it. */
export function requiresCustomerCpfForAlcoholic(state: SaleWithSettings): boolean {
  const { forceCustomerCpfCnpjWhenAlcoolic, requireRegisteredCustomerOnAlcoholic } = state.HelperSettings.general
  return (forceCustomerCpfCnpjWhenAlcoolic || requireRegisteredCustomerOnAlcoholic) && hasAlcoholicProduct(state)
}

/** The sale holds alcohol and the shop sells it to registered customers only. */
export function requiresRegisteredCustomerForAlcoholic(state: SaleWithSettings): boolean {
  return state.HelperSettings.general.requireRegisteredCustomerOnAlcoholic && hasAlcoholicProduct(state)
}

/** The sale can't be finished without a CPF or CNPJ. */
export function isCustomerCpfCnpjRequired(state: SaleWithSettings): boolean {
  return (
    state.HelperSettings.general.forceCustomerCpfCnpjOnSale ||
    requiresCustomerCpfForAlcoholic(state) ||
    isSaleReturnWithNfe(state.SceneSale)
  )
}

export function getCustomerCpfCnpjRequiredMessage(state: SaleWithSettings): string {
  if (isSaleReturnWithNfe(state.SceneSale)) return 'CPF/CNPJ do cliente obrigatório para a NF-e de devolução.'
  if (requiresCustomerCpfForAlcoholic(state)) return 'CPF obrigatório para venda com produto alcoólico.'
  return 'CPF do cliente obrigatório para finalizar a venda.'
}

/** A CPF or CNPJ is not enough: the customer's record must be chosen, and for an NF-e it must be complete. */
export function isRegistrationMissing(state: SaleWithSettings): boolean {
  const { SceneSale: sale, HelperSettings: settings } = state
  const { customerCpfCnpj, selectedCustomer, saleNoteModel } = sale
  const document = { customer_cpf_cnpj: customerCpfCnpj, total_document: sale.totalFinal }
  const isCustomerNeeded =
    sale.totalFinal >= IDENTIFIED_TOTAL || isCpfNfeWanted(document, settings, sale.customerNfeRequested, saleNoteModel)
  return (
    (isCustomerNeeded && !selectedCustomer?.idcustomer) ||
    (customerCpfCnpj !== null && isNfeSale(state) && !hasCompleteCustomerAddress(selectedCustomer, customerCpfCnpj))
  )
}

/** Asks for the CPF or CNPJ; the sale then goes on to the payment, or to the given step. */
export function askCustomerCpfCnpj(
  nextSaleStatus: SaleStatus = STATUS_WAITING_PAYMENT_METHOD,
): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ, nextSaleStatus })
}
