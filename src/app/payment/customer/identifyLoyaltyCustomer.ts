/*
 * Looks a CPF/CNPJ up for fidelity and VIP, stores the result on the sale and prices the lines
 * anew through priceAs. The lookUp functions let a failure reach their caller, while the identify
 * functions log it and let the sale go on. The numbers kept in SceneSale tell whether a customer
 * is already known, and watchSale keeps a late answer off another sale.
 */
import type { AppThunk } from '@/core/store'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { fetchFidelity, fetchVip } from '@/payment/portal/loyaltyLookups'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { NO_FIDELITY, NO_VIP } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import type { SaleChange } from '@/type/SceneSale'
import { applyPriceListsToSale } from './loyaltyPrices'

/**
 * The customer is written first, because applyPriceListsToSale reads the open price lists from the
 * sale's state. Writing NO_FIDELITY or NO_VIP therefore takes those prices back by the same way.
 */
function priceAs(customer: SaleChange): AppThunk<Promise<unknown>> {
  return runSaleCommand(async dispatch => {
    dispatch(updateSaleReducer(customer))
    await dispatch(applyPriceListsToSale())
  })
}

/** Takes the fidelity and VIP prices off the sale. */
export const forgetLoyaltyCustomer = () => priceAs({ ...NO_FIDELITY, ...NO_VIP })

/** Prices the sale for this member of the fidelity club. The prices of another customer go, whatever the Portal answers. */
export function lookUpFidelity(cpfCnpj: string): AppThunk<ReturnType<typeof fetchFidelity>> {
  return async (dispatch, getState) => {
    // The watch has to begin before the first await, or a change of sale during it would go
    // unnoticed.
    const isSameSale = watchSale(getState)
    const number = normalizeAlphanumeric(cpfCnpj)
    const known = getState().SceneSale.fidelityCpfCnpj
    // Done before the request, so that a failed one cannot leave another customer's prices on the
    // lines. For the same number they stay while the answer is awaited.
    if (known && known !== number) await dispatch(priceAs(NO_FIDELITY))
    const customer = await fetchFidelity(number)
    // If the sale has changed meanwhile, the answer is still returned but prices nothing.
    if (isSameSale()) await dispatch(priceAs(customer))
    return customer
  }
}

/** The same for VIP prices. */
export function lookUpVip(cpfCnpj: string): AppThunk<ReturnType<typeof fetchVip>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    const number = normalizeAlphanumeric(cpfCnpj)
    const known = getState().SceneSale.vipCpfCnpj
    // Clears the VIP part alone; the fidelity prices have their own number and are not affected.
    if (known && known !== number) await dispatch(priceAs(NO_VIP))
    const customer = await fetchVip(number)
    if (isSameSale()) await dispatch(priceAs(customer))
    return customer
  }
}

const logFailure = (error: unknown) => console.error('Falha ao consultar os preços do cliente:', error)

/** The CPF/CNPJ of the document may open better prices; without an answer the sale goes on at the normal ones. */
export function identifyLoyaltyCustomer(cpfCnpj: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    const { HelperSettings, SceneSale } = getState()
    const number = normalizeAlphanumeric(cpfCnpj)
    // A number that is empty after normalizing, or already on the sale, makes no request.
    if (HelperSettings.fidelity?.active && number && number !== SceneSale.fidelityCpfCnpj) {
      await dispatch(lookUpFidelity(number)).catch(logFailure)
    }
    // Reached after a failed fidelity look-up too, since its error was logged above; the VIP
    // prices do not depend on it.
    if (isSameSale()) await dispatch(identifyVipCustomer(number))
  }
}

/**
 * Reads the state anew, after whatever the fidelity step wrote. Null or a number without usable
 * characters ends here without a request.
 */
export function identifyVipCustomer(cpfCnpj: string | null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings, SceneSale } = getState()
    const number = normalizeAlphanumeric(cpfCnpj)
    if (!HelperSettings.vip?.active || !number || number === SceneSale.vipCpfCnpj) return
    await dispatch(lookUpVip(number)).catch(logFailure)
  }
}
