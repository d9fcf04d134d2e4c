/*
 * Patches one presale in the sale state with a single dispatch, covering the selection and the
 * lists, then applies the same fields to the cached copy. The state has changed before the
 * returned promise settles, so awaiting it means waiting for the cache.
 */
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSaleRecord } from '@/type/database'
import type { PreSale } from '@/type/SceneSale'
import { updateCachedPreSale } from './preSaleCache'

/** Puts what a write changed, above all its new stamp, into every copy of the presale that the terminal holds. */
export function changeKnownPreSale(idpresale: string, fields: Partial<PreSaleRecord>): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const sale = getState().SceneSale
    // Presales with another id keep their object. In the matching one the new fields win, and a
    // key that is present but undefined overwrites too.
    const change = (preSale: PreSale) => (preSale.idpresale === idpresale ? { ...preSale, ...fields } : preSale)
    dispatch(
      updateSaleReducer({
        selectedPreSale: sale.selectedPreSale && change(sale.selectedPreSale),
        preSaleListForPayment: sale.preSaleListForPayment.map(change),
        preSaleList: sale.preSaleList.map(change),
        preSaleListFiltered: sale.preSaleListFiltered.map(change),
        filteredPreSaleList: sale.filteredPreSaleList.map(change),
      }),
    )
    return updateCachedPreSale(idpresale, fields)
  }
}
