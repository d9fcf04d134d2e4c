/** Nobody gets the name, the record or the prices of the customer before him. */

import type { AppThunk } from '@/core/store'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { PRESALETYPE_DELIVERY } from '@/type/sale'
import { applyCustomerPriceList } from './customerPriceList'
import { forgetLoyaltyCustomer, identifyLoyaltyCustomer } from './identifyLoyaltyCustomer'

/** Takes the customer's record and price list off the sale. A delivery keeps whom it goes to. */
export function dropCustomer(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { selectedCustomer, customerName, preSaleType } = getState().SceneSale
    if (preSaleType === PRESALETYPE_DELIVERY) return
    dispatch(
      updateSaleReducer({
        selectedCustomer: null,
        customerId: null,
        customerReference: null,
        // A name that the operator typed is the sale's own.
        customerName: customerName === selectedCustomer?.name ? null : customerName,
      }),
    )
    await dispatch(applyCustomerPriceList(null))
  }
}

/** Before the sale takes this CPF/CNPJ: drops the customer it has, unless it is his. */
export function dropOtherCustomer(cpfCnpj: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { selectedCustomer, customerCpfCnpj } = getState().SceneSale
    if (!selectedCustomer && !customerCpfCnpj) return
    const known = selectedCustomer ? selectedCustomer.cpfcnpj : customerCpfCnpj
    if (cpfCnpj && normalizeAlphanumeric(known) !== normalizeAlphanumeric(cpfCnpj)) await dispatch(dropCustomer())
  }
}

/** The fidelity and VIP prices become those of this CPF/CNPJ; a customer without one is no member. */
export function replaceLoyaltyCustomer(cpfCnpj: string | null | undefined): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (cpfCnpj) return dispatch(identifyLoyaltyCustomer(normalizeAlphanumeric(cpfCnpj)))
    const { fidelityCpfCnpj, vipCpfCnpj } = getState().SceneSale
    if (fidelityCpfCnpj || vipCpfCnpj) await dispatch(forgetLoyaltyCustomer())
  }
}
