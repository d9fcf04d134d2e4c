import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { fetchCustomer } from '@/payment/portal/fetchCustomer'
import { fetchPriceListHolder } from '@/payment/portal/loyaltyLookups'
import { isPriceListAsked } from '@/payment/pricing/getChargedPrice'
import { getCustomerPriceListId, type PriceListHolder } from '@/payment/pricing/priceLists'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleProduct } from '@/type/SaleProduct'
import { applyPriceListsToSale } from './loyaltyPrices'

/** Where the operator chooses the list of each sale, the customer's own does not count. */
const followsCustomer = (settings: HelperSettings) => settings.pricelist.active && !isPriceListAsked(settings)

/** A waiter's pad adds to a comanda at the shelf's price, whatever list its customer has. */
const isAtShelfPrice = (line: SaleProduct) =>
  Boolean(line.idpresale && !line.price_before_price_list && !line.total_discount)

/** Prices the sale by the list that the customer's record names; where it has that one, what a waiter has added since. */
export function applyCustomerPriceList(customer: PriceListHolder | null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings, SceneSale } = getState()
    const customerPriceListId = getCustomerPriceListId(customer)
    const isKnown = customerPriceListId === SceneSale.customerPriceListId
    const isComplete = isKnown && !(customerPriceListId && SceneSale.productList.some(isAtShelfPrice))
    if (!followsCustomer(HelperSettings) || isComplete) return
    dispatch(updateSaleReducer({ customerPriceListId }))
    await dispatch(applyPriceListsToSale(isKnown ? isAtShelfPrice : undefined))
  }
}

/** The same for a customer known only by the CPF/CNPJ; without an answer the prices stay. */
export function applyPriceListByCpfCnpj(cpfCnpj: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    const number = normalizeAlphanumeric(cpfCnpj)
    const hasRecord = () => Boolean(getState().SceneSale.selectedCustomer?.idcustomer)
    if (!number || !followsCustomer(getState().HelperSettings)) return
    if (hasRecord()) return dispatch(applyCustomerPriceList(getState().SceneSale.selectedCustomer))
    try {
      const customer = await dispatch(underVeil('Consultando o cliente...', () => fetchPriceListHolder(number)))
      const isStillAsked = isSameSale() && normalizeAlphanumeric(getState().SceneSale.customerCpfCnpj) === number
      if (isStillAsked && !hasRecord()) await dispatch(applyCustomerPriceList(customer))
    } catch (error) {
      console.error('Falha ao consultar a tabela de preço do cliente:', error)
    }
  }
}

/** A loaded sale keeps its prices; what is added to it costs what its customer's list says. */
export function recallCustomerPriceList(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    const { SceneSale: sale, HelperSettings } = getState()
    const number = normalizeAlphanumeric(sale.customerCpfCnpj)
    if (!followsCustomer(HelperSettings) || sale.selectedCustomer || !(sale.customerId || number)) return
    const look = () => (sale.customerId ? fetchCustomer(sale.customerId) : fetchPriceListHolder(number))
    try {
      const customer = await dispatch(underVeil('Consultando o cliente...', look))
      if (isSameSale()) dispatch(updateSaleReducer({ customerPriceListId: getCustomerPriceListId(customer) }))
    } catch (error) {
      console.error('Falha ao consultar a tabela de preço do cliente:', error)
    }
  }
}
