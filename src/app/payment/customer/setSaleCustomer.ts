import type { AppThunk } from '@/core/store'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { keepsBuyer, withCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { Customer, SaleChange } from '@/type/SceneSale'
import { applyCustomerPriceList } from './customerPriceList'
import { forgetLoyaltyCustomer, identifyLoyaltyCustomer } from './identifyLoyaltyCustomer'

/**
 * Puts the customer on the sale at the counter, or a bare CPF/CNPJ, and the sale gets his prices; null takes him off.
 * The lists and clubs that know a bare number are asked by whoever took it.
 *
 * His prices come from the list in his record (`customerPriceList`) and from what the Portal knows of his number, fidelity
 * lists and VIP prices (`identifyLoyaltyCustomer`); `loyaltyPrices` puts them on the lines.
 */
export function setSaleCustomer(customer: Customer | null, change: SaleChange = {}): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: before } = getState()
    dispatch(updateSaleReducer({ ...withCustomer(before, customer), ...change }))
    if (!keepsBuyer(before, customer)) await dispatch(applyCustomerPriceList(customer))
    if (!customer?.cpfcnpj || customer.idcustomer) await dispatch(replaceLoyaltyCustomer(customer?.cpfcnpj))
  })
}

/** The fidelity and VIP prices become those of this CPF/CNPJ; a customer without one is no member. */
function replaceLoyaltyCustomer(cpfCnpj: string | null | undefined): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (cpfCnpj) return dispatch(identifyLoyaltyCustomer(normalizeAlphanumeric(cpfCnpj)))
    const { fidelityCpfCnpj, vipCpfCnpj } = getState().SceneSale
    if (fidelityCpfCnpj || vipCpfCnpj) await dispatch(forgetLoyaltyCustomer())
  }
}
