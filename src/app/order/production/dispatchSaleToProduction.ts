import type { AppThunk } from '@/core/store'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { hasProductionPlaceItems } from '@/sale/state/salePredicates'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE, PRESALETYPE_WAIT } from '@/type/sale'
import { isOrderMade } from './orderOfMarketplace'
import { warnPizzaWithoutKitchenOrder } from './productionWarnings'
import { sendDocumentToProduction } from './sendDocumentToProduction'

const listPizzas = ({ productList }: SceneSaleState) => productList.filter(line => !line.cancelled && isPizzaItem(line))

/**
 * Of a comanda or delivery order the kitchen hears apart. Any other sale gets its number as it is told; a parked one is
 * sold under that of the parking until then.
 */
function isToldApart({ preSaleType, selectedPreSale }: SceneSaleState, { presale_identificator }: DocumentRecord) {
  if (!presale_identificator) return false
  return preSaleType !== PRESALETYPE_WAIT || presale_identificator !== selectedPreSale?.identificator
}

export async function saleHasPizzaForProduction(sale: SceneSaleState, document: DocumentRecord): Promise<boolean> {
  if (sale.operation !== OPERATION_SALE || isToldApart(sale, document)) return false
  const pizzas = listPizzas(sale)
  return pizzas.length > 0 && hasProductionPlaceItems(pizzas)
}

/** The kitchen hears of what a finished sale has it make, unless that is told with its comanda. */
export function dispatchSaleToProduction(sale: SceneSaleState, document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { presale } = getState().HelperSettings
    // A budget is made once it is billed, also one that is paid before.
    if (isToldApart(sale, document) || sale.operation !== OPERATION_SALE) return
    // What the closing bills was made hours ago.
    if (sale.ignoreDocumentPrint || (await isOrderMade(sale))) return
    const hasPizza = await saleHasPizzaForProduction(sale, document)
    if (!presale.generatePreSaleOnFinalizeSale) {
      const reason = 'a impressão automática na cozinha está desligada neste caixa (Ajustes > Comanda)'
      if (hasPizza) dispatch(warnPizzaWithoutKitchenOrder('desta venda', reason))
      return
    }
    if (presale.generatePreSaleOnlyWithProductionItem && !(await hasProductionPlaceItems(sale.productList))) return
    // A parked sale's number is given to the next one as soon as it is free, and a comanda may have it too.
    document.presale_identificator = null
    const pizzaProductIds = hasPizza ? listPizzas(sale).map(line => line.idproduct) : []
    await dispatch(sendDocumentToProduction(document, { salePriority: sale.salePriority, pizzaProductIds }))
  }
}
