/*
 * Keeps the sale's price list in step with its customer. A record at hand leads straight to the
 * list; a bare CPF/CNPJ gets there through a Portal lookup, and a loaded sale only has its list id
 * restored, without new prices. Nothing happens where price lists are inactive or the operator
 * chooses them. The lookups take time, so their answer is used only if the same sale is still
 * open.
 */
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { db } from '@/helper/Database/database'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { fetchCustomer } from '@/payment/portal/fetchCustomer'
import { fetchPriceListHolder } from '@/payment/portal/loyaltyLookups'
import { isPriceListAsked } from '@/payment/pricing/getChargedPrice'
import { getComplementsPrice } from '@/payment/pricing/getComplementsPrice'
import { getCustomerPriceListId, type PriceListHolder } from '@/payment/pricing/priceLists'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { toCents } from '@/sale/totals/splitCents'
import type { HelperSettings } from '@/type/HelperSettings'
import { PRESALETYPE_DEFAULT } from '@/type/sale'
import { applyPriceListsToSale } from './loyaltyPrices'

/** Where the operator chooses the list of each sale, the customer's own does not count. */
const followsCustomer = (settings: HelperSettings) => settings.pricelist.active && !isPriceListAsked(settings)

/** Prices the sale by the list that the customer's record names. */
export function applyCustomerPriceList(customer: PriceListHolder | null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings, SceneSale } = getState()
    const customerPriceListId = getCustomerPriceListId(customer)
    if (!followsCustomer(HelperSettings)) return
    // The sale already has this list, so its lines are not all priced again; only those that came
    // in at the shelf's price are looked at.
    if (customerPriceListId === SceneSale.customerPriceListId) return dispatch(priceWaitersLines())
    // The id must be in the sale before the next call, which is given no list of its own.
    dispatch(updateSaleReducer({ customerPriceListId }))
    await dispatch(applyPriceListsToSale())
  }
}

/** A waiter's pad adds to a comanda at the shelf's price, whatever list the sale has. All else keeps its price. */
function priceWaitersLines(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { customerPriceListId, preSaleType, productList } = getState().SceneSale
    if (!customerPriceListId || preSaleType !== PRESALETYPE_DEFAULT) return
    // Only lines loaded from a pre-sale that no list has priced yet; a discounted line is left
    // out, so its agreed value stays.
    const loaded = productList.filter(line => line.idpresale && !line.price_before_price_list && !line.total_discount)
    const products = await db.product.bulkGet(loaded.map(({ idproduct }) => idproduct))
    // bulkGet answers in the order of its keys, so the index pairs a line with its product. With a
    // shelf price of 10.00 and complements of 2.00, a line at 12.00 is taken, while one at 11.50
    // was priced otherwise and stays. A wholesale line is compared by its price before wholesale,
    // and in cents, so that floating-point remainders don't matter.
    const lines = loaded.filter(({ price, price_before_wholesale, complements }, index) => {
      const shelfPrice = Number(products[index]?.price) + getComplementsPrice(complements)
      return toCents(price_before_wholesale ?? price) === toCents(shelfPrice)
    })
    if (lines.length > 0) await dispatch(applyPriceListsToSale(lines))
  }
}

/** The same for a customer known only by the CPF/CNPJ; without an answer the prices stay. */
export function applyPriceListByCpfCnpj(cpfCnpj: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    const number = normalizeAlphanumeric(cpfCnpj)
    const hasRecord = () => Boolean(getState().SceneSale.selectedCustomer?.idcustomer)
    if (!number || !followsCustomer(getState().HelperSettings)) return
    if (hasRecord()) return dispatch(priceWaitersLines())
    try {
      const customer = await dispatch(underVeil('Consultando o cliente...', () => fetchPriceListHolder(number)))
      // During the lookup the operator may have begun another sale, entered another number or
      // chosen a full record; in each case the late answer is dropped.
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
    // The customer's id is preferred, as it names one record; the CPF/CNPJ serves only when the
    // sale has no id.
    const look = () => (sale.customerId ? fetchCustomer(sale.customerId) : fetchPriceListHolder(number))
    try {
      const customer = await dispatch(underVeil('Consultando o cliente...', look))
      // Only the id is written, so the loaded lines are not priced again.
      if (isSameSale()) dispatch(updateSaleReducer({ customerPriceListId: getCustomerPriceListId(customer) }))
    } catch (error) {
      console.error('Falha ao consultar a tabela de preço do cliente:', error)
    }
  }
}
