/** The menu of one comanda on the waiter's pad. */

import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_LISTING_PRESALES, STATUS_SHOWING_PRESALE_EDIT, STATUS_SHOWING_PRESALE_MENU } from '@/type/sale'

/**
 * Status, presale and number change in one update, so the menu does not appear with the number of
 * the presale chosen before.
 */
export function showPreSaleMenu(selectedPreSale: PreSale): AppThunk<Promise<void>> {
  const preSaleIdentificator = selectedPreSale.identificator ?? ''
  return updateSaleReducer({ saleStatus: STATUS_SHOWING_PRESALE_MENU, selectedPreSale, preSaleIdentificator })
}

/**
 * Leaves preSaleIdentificator as showPreSaleMenu set it.
 */
export function showPreSaleEdit(selectedPreSale: PreSale): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_SHOWING_PRESALE_EDIT, selectedPreSale })
}

/**
 * Clears both the presale and its number; a leftover number would outlive the selection it belongs
 * to.
 */
export function leavePreSaleMenu(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_LISTING_PRESALES, selectedPreSale: null, preSaleIdentificator: '' })
}
