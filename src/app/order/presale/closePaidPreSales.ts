import type { AppThunk } from '@/core/store'
import { forgetCachedPreSale, markPreSaleConsumedOffline } from '@/order/portal/preSaleCache'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { createLiberationFile } from '@/order/ticketGate/ticketGateFiles'
import type { PreSale } from '@/type/SceneSale'

/** No presale of a registered sale can be charged again, even when the Portal never hears of it; its guest may leave. */
export function closePaidPreSales(preSales: readonly PreSale[], iddocument: string): AppThunk<Promise<void>> {
  return async dispatch => {
    for (const preSale of preSales) await markPreSaleConsumedOffline(preSale, iddocument)
    for (const preSale of preSales) {
      void deletePaidPreSale(preSale)
      void dispatch(createLiberationFile(preSale))
    }
  }
}

/** What fails here is settled by the next reconciliation. */
async function deletePaidPreSale({ idpresale, presaletype }: PreSale): Promise<void> {
  try {
    await postPreSaleChange('/presale/delete', { idpresale, presaletype })
    await forgetCachedPreSale(idpresale)
  } catch (error) {
    reportPreSaleFailure('Erro ao remover pré-venda', error)
  }
}
