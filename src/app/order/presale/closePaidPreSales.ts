import type { AppThunk } from '@/core/store'
import { markPreSaleConsumedOffline } from '@/order/portal/preSaleCache'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { settlePaidPreSale } from '@/order/portal/settlePaidPreSale'
import type { KitchenOrder } from '@/order/production/kitchenOrders'
import { getShareOfBill } from '@/order/rules/preSaleBill'
import { releaseGuests } from '@/order/ticketGate/releaseGuests'
import type { PreSale } from '@/type/SceneSale'
import { readPreSaleOrder } from './readPreSaleOrder'

/** No presale of a registered sale can be charged again, even when the Portal never hears of it; its guest may leave. */
export function closePaidPreSales(preSales: readonly PreSale[], iddocument: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    for (const preSale of preSales) {
      const billed = getShareOfBill(sale, preSale)
      const order = await dispatch(readPreSaleOrder(preSale, iddocument))
      await markPreSaleConsumedOffline(preSale, iddocument, billed)
      void dispatch(closeOnPortal(preSale, order))
      void dispatch(releaseGuests(preSale, billed.lines))
    }
  }
}

function closeOnPortal({ idpresale }: PreSale, order: KitchenOrder | undefined): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(settlePaidPreSale(idpresale, { order }))
    } catch (error) {
      reportPreSaleFailure('Erro ao remover pré-venda', error)
    }
  }
}
