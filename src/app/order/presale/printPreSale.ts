import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { buildPreSalePrintout } from '@/device/printout/buildPreSalePrintout'
import { db } from '@/helper/Database/database'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'
import { readWholePreSale, type WholePreSale } from '@/order/portal/readPreSaleAnswers'
import { applyAutomaticServiceFee } from '@/sale/totals/applyAutomaticServiceFee'
import { server } from '@/sync/client/PortalClient'
import { resolveErpPreSaleItems } from './resolveErpPreSaleItems'

export interface PrintPreSaleOptions {
  /** That of the sale when absent. */
  presaletype?: string
  /** The presale has nothing to do with the sale on screen. */
  skipSaleSideEffects?: boolean
}

/** Prints a presale as the Portal holds it. `done` does not wait for the printer; the answer does. */
export function printPreSale(
  idpresale: string,
  done: () => unknown = () => {},
  { presaletype, skipSaleSideEffects = false }: PrintPreSaleOptions = {},
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const query = { idpresale, presaletype: presaletype ?? getState().SceneSale.preSaleType ?? undefined }
    try {
      if (!skipSaleSideEffects) await dispatch(applyAutomaticServiceFee())
      const answer = await server.get('/presale/load', query)
      // The key was pressed twice: the first press prints it.
      if (answer === true) return false
      const content = await buildContent(getState(), readWholePreSale(answer.data))
      await Promise.all([printContent(getState(), dispatch, content), done()])
      return true
    } catch (error) {
      showFastMessage(describePreSaleFailure(error), 'danger')
      return false
    }
  }
}

async function buildContent(state: AppState, preSale: WholePreSale): Promise<string[]> {
  const { presaletype, iduserseller } = preSale
  const products = await resolveErpPreSaleItems(state, presaletype, preSale.products)
  const usersellername =
    iduserseller && (preSale.usersellername || (await db.user.get(iduserseller))?.name || 'Vendedor excluído')
  return buildPreSalePrintout(state.HelperSettings, { ...preSale, products, usersellername })
}
