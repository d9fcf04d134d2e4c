import type { AppThunk } from '@/core/store'
import { markPreSaleConsumedOffline } from '@/order/portal/preSaleCache'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { settlePaidPreSale } from '@/order/portal/settlePaidPreSale'
import { tellKitchenOfPreSale } from '@/order/production/tellKitchenOfPreSale'
import { getQuantityAddedHere } from '@/order/rules/getQuantityAddedHere'
import { getShareOfBill } from '@/order/rules/preSaleBill'
import { releaseGuests } from '@/order/ticketGate/releaseGuests'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'

/** No presale of a registered sale can be charged again, even when the Portal never hears of it; its guest may leave. */
export function closePaidPreSales(preSales: readonly PreSale[], iddocument: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of preSales) {
      const billed = getShareOfBill(sale, preSale)
      await markPreSaleConsumedOffline(preSale, iddocument, billed)
      void dispatch(closeOnPortal(preSale, billed.lines.filter(getQuantityAddedHere)))
      void dispatch(releaseGuests(preSale, billed.lines))
    }
  }
}

function closeOnPortal(preSale: PreSale, added: readonly SaleProduct[]): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(tellKitchenOfPreSale(preSale, added))
      await dispatch(settlePaidPreSale(preSale.idpresale, true))
    } catch (error) {
      reportPreSaleFailure('Erro ao remover pré-venda', error)
    }
  }
}
