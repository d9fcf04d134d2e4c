import type { AppState, AppThunk } from '@/core/store'
import { hasCustomerCpfCnpj } from '@/payment/customer/hasCustomerCpfCnpj'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { isPaidOperation } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleChange, SceneSaleState } from '@/type/SceneSale'
import {
  type SaleStatus,
  STATUS_WAITING_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_CUSTOMER_NAME,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_USER_SELLER,
} from '@/type/sale'
import { isCounter } from '@/type/saleModels'

/**
 * Asks, one after the other, for the seller, the customer's name and the CPF/CNPJ. They begin once, after the first
 * entry of the sale; then every answer calls for the next one, however many lines there are by then.
 */
export function verifyRequestsOnFirstProduct(isFirstEntry = false): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!isFirstEntry && !getState().SceneSale.verifyingRequestsOnFirstProduct) return
    const question = getStartQuestion(getState())
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRODUCT,
        ...question,
        verifyingRequestsOnFirstProduct: question !== null,
      }),
    )
  }
}

const START_QUESTIONS: ReadonlySet<SaleStatus | null> = new Set([
  STATUS_WAITING_USER_SELLER,
  STATUS_WAITING_CUSTOMER_NAME,
  STATUS_WAITING_CUSTOMER_CPFCNPJ,
])

/** One of these questions is open. */
export function isAskingStartQuestion({
  verifyingRequestsOnFirstProduct,
  saleStatus,
}: Pick<SceneSaleState, 'verifyingRequestsOnFirstProduct' | 'saleStatus'>): boolean {
  return verifyingRequestsOnFirstProduct && START_QUESTIONS.has(saleStatus)
}

/** What the shop wants to know at the start of a sale and this one does not tell yet. */
function getStartQuestion({
  SceneSale,
  HelperSettings,
}: Pick<AppState, 'SceneSale' | 'HelperSettings'>): SaleChange | null {
  const { general } = HelperSettings
  if (isMarketplaceSale(SceneSale)) return null

  const isSellerAsked = general.activeSellerControl && general.askUserSellerOnStartSale
  if (isSellerAsked && !SceneSale.userSeller && !SceneSale.userSellerAsked) {
    return { saleStatus: STATUS_WAITING_USER_SELLER }
  }

  if (!isCounter(general)) return null
  if (general.askCustomerNameOnStartSale && SceneSale.customerName === null) {
    return { saleStatus: STATUS_WAITING_CUSTOMER_NAME }
  }

  const isCpfCnpjKnown =
    SceneSale.customerCpfCnpjAskedOnStart || hasCustomerCpfCnpj({ SceneSale }) || SceneSale.preSaleIdentificator
  if (!general.askCustomerCpfCnpjOnStartSale || !isPaidOperation(HelperSettings, SceneSale) || isCpfCnpjKnown)
    return null
  return {
    saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ,
    nextSaleStatus: STATUS_WAITING_PRODUCT,
    customerCpfCnpjAskedOnStart: true,
  }
}
