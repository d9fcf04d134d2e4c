import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_MANAGING_PRESALE } from '@/type/sale'

/**
 * Filters the manager's list. The selection stays on its presale while that is listed: Enter is about to charge it. Only a
 * number that was just typed whole moves it, to the presale of that number.
 */
export function searchPreSales(search: string, isTyped = false): AppThunk {
  return (dispatch, getState) => {
    const { saleStatus, preSaleList, selectedPreSale } = getState().SceneSale
    if (saleStatus !== STATUS_MANAGING_PRESALE) return
    const text = search.toLowerCase()
    const matches = ({ identificator, customername, customerphone, place }: PreSale) =>
      [identificator, customername, customerphone, place].some(field => field?.toLowerCase().includes(text))
    const preSaleListFiltered = text ? preSaleList.filter(matches) : preSaleList
    const kept = preSaleListFiltered.find(({ idpresale }) => idpresale === selectedPreSale?.idpresale)
    const meant = isTyped && preSaleListFiltered.find(({ identificator }) => identificator?.toLowerCase() === text)
    const selected = meant || kept || preSaleListFiltered[0]
    dispatch(updateSaleReducer({ preSaleListFiltered, selectedPreSale: selected ?? null }))
  }
}
