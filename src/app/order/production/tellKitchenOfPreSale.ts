import type { AppThunk } from '@/core/store'
import { IN_BACKGROUND, postPreSaleChange } from '@/order/portal/preSaleCalls'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import { hasProductionPlaceItems } from '@/sale/state/salePredicates'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_WAIT } from '@/type/sale'
import { warnOrderNotSent } from './productionWarnings'

/**
 * Has the kitchen make what a paid presale holds and nobody has confirmed. Before the presale is ended at the Portal: its
 * items go with it. The operator hears of a failure where his sale has added any.
 */
export function tellKitchenOfPreSale(preSale: PreSale, added: readonly SaleProduct[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { idpresale, identificator } = preSale
    // A parked sale is made as one that was sold at once.
    if (!getState().HelperSettings.presale.printProductionPlace || getPreSaleType(preSale) === PRESALETYPE_WAIT) return
    try {
      await postPreSaleChange('/presale/notify-confirmation', { idpresale }, IN_BACKGROUND)
    } catch (error) {
      // Ended before, with this same word to the kitchen.
      if (getHttpStatus(error) === 404) return
      reportPreSaleFailure('Erro ao notificar confirmação da pré-venda', error)
      if (await hasProductionPlaceItems(added)) dispatch(warnOrderNotSent(identificator ?? '', error))
    }
  }
}
