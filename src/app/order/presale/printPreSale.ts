import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { buildPreSalePrintout } from '@/device/printout/buildPreSalePrintout'
import { db } from '@/helper/Database/database'
import { validationError } from '@/helper/Function/errors'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'
import { readWholePreSale, type WholePreSale } from '@/order/portal/readPreSaleAnswers'
import { parsePortalFlag } from '@/order/rules/orderSettings'
import { applyAutomaticServiceFee } from '@/sale/totals/serviceFee'
import { server } from '@/sync/client/PortalClient'
import { resolveErpPreSaleItems } from './resolveErpPreSaleItems'

export interface PrintPreSaleOptions {
  /** The type of the sale's own presale when absent. */
  presaletype?: string
  /** The presale has nothing to do with the sale on screen. */
  skipSaleSideEffects?: boolean
}

/** Prints a presale as the Portal holds it. */
export function printPreSale(idpresale: string, options?: PrintPreSaleOptions): AppThunk<Promise<boolean>> {
  return print([idpresale], options)
}

/** Prints what the guests on screen have to pay: one paper for all the presales of their bill. */
export function printBill(): AppThunk<Promise<boolean>> {
  return (dispatch, getState) => {
    const { preSaleListForPayment: bill, selectedPreSale } = getState().SceneSale
    const preSales = bill.length > 0 || !selectedPreSale ? bill : [selectedPreSale]
    return dispatch(print(preSales.map(({ idpresale }) => idpresale)))
  }
}

function print(
  ids: readonly string[],
  { presaletype, skipSaleSideEffects = false }: PrintPreSaleOptions = {},
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const type = presaletype ?? getState().SceneSale.preSaleType ?? undefined
    try {
      if (!skipSaleSideEffects) await dispatch(applyAutomaticServiceFee())
      const preSales: WholePreSale[] = []
      for (const idpresale of ids) {
        const answer = await server.get('/presale/load', { idpresale, presaletype: type })
        // The key was pressed twice: the first press prints it.
        if (answer === true) return false
        preSales.push(await readWhole(getState(), answer.data))
      }
      const content = buildPreSalePrintout(getState().HelperSettings, joinPreSales(preSales))
      await printContent(getState(), dispatch, content)
      return true
    } catch (error) {
      showFastMessage(describePreSaleFailure(error), 'danger')
      return false
    }
  }
}

async function readWhole(state: AppState, data: unknown): Promise<WholePreSale> {
  const preSale = readWholePreSale(data)
  const { presaletype, iduserseller } = preSale
  const products = await resolveErpPreSaleItems(state, presaletype, preSale.products)
  const usersellername =
    iduserseller && (preSale.usersellername || (await db.user.get(iduserseller))?.name || 'Vendedor excluído')
  return { ...preSale, products, usersellername }
}

/** Guest, note and seller are the first one's, as in the sale. */
function joinPreSales(preSales: WholePreSale[]): WholePreSale {
  const [first] = preSales
  if (!first) throw validationError('Nenhuma pré-venda selecionada para imprimir.')
  if (preSales.length === 1) return first
  return {
    ...first,
    identificator: preSales.map(({ identificator }) => identificator).join(', '),
    products: preSales.flatMap(({ products }) => products),
    payments: preSales.flatMap(({ payments }) => payments),
    surchargewaived: preSales.every(({ surchargewaived }) => parsePortalFlag(surchargewaived)),
  }
}
