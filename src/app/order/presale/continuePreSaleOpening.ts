/*
 * Turns the settings, the current sale and the opened presale into one sale status, stored through
 * updateSaleReducer. The checks run in a fixed order and the first that applies wins, so an answer
 * must be in the state before the next call can move past it. With nothing left to ask, the sale
 * waits for a product.
 */
import type { AppState, AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSale, SaleChange } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { isCounter } from '@/type/saleModels'

/** Asks the next thing that the opened presale lacks: the seller's password, the seller, the place, the guest's name. */
export function continuePreSaleOpening(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { selectedPreSale } = getState().SceneSale
    if (selectedPreSale) await dispatch(updateSaleReducer(findNextQuestion(getState(), selectedPreSale)))
  }
}

function findNextQuestion(state: AppState, preSale: PreSale): SaleChange {
  const { SceneSale: sale } = state
  const { requireSellerPassword, activePlaceControl, askCustomerName } = state.HelperSettings.presale
  if (requireSellerPassword && !sale.sellerAuthenticated) return { saleStatus: is.STATUS_WAITING_USER_SELLER }
  if (asksSeller(state, preSale)) return { saleStatus: is.STATUS_WAITING_USER_SELLER, askingPreSaleSeller: true }
  if (activePlaceControl && !preSale.place && !sale.preSalePlace && preSale.presaletype !== is.PRESALETYPE_DELIVERY) {
    return { saleStatus: is.STATUS_WAITING_PRESALE_PLACE }
  }
  // Only null in the sale counts as unanswered; a stored string, even an empty one, ends this
  // question.
  if (askCustomerName === 'presale' && !preSale.customername && sale.customerName === null) {
    return { saleStatus: is.STATUS_WAITING_CUSTOMER_NAME }
  }
  return { saleStatus: is.STATUS_WAITING_PRODUCT }
}

function asksSeller({ SceneSale: sale, HelperSettings: { general, presale } }: AppState, preSale: PreSale): boolean {
  if (!general.activeSellerControl || sale.userSellerAsked) return false
  if (presale.neverAskSellerAtCashier && isCounter(general)) return false
  // With sellerByProduct, a seller already on the presale doesn't count, only one chosen in the
  // sale.
  const isMissing = (!preSale.iduserseller || presale.sellerByProduct) && !sale.userSeller
  return presale.askUserSellerEveryOpening || (presale.askUserSeller && isMissing)
}
