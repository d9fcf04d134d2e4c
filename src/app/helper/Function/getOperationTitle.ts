/*
 * Chooses the title by precedence: a selected pre-sale is asked first, and the operation decides
 * only when that gives no title.
 */
import type { AppState } from '@/core/store'
import { OPERATION_BUDGET, OPERATION_SALE, OPERATION_SALE_RETURN } from '@/type/sale'

/** What the operator is doing, as the screen's title: "Venda", "Orçamento", "comanda", … */
export function getOperationTitle({
  SceneSale,
  HelperSettings,
}: Pick<AppState, 'SceneSale' | 'HelperSettings'>): string {
  const { selectedPreSale, preSaleType, operation, serviceOrder } = SceneSale
  if (selectedPreSale && preSaleType === 'delivery') return 'Delivery'
  // A selected pre-sale of type "wait" passes on to the switch and is titled like an ordinary
  // operation.
  if (selectedPreSale && preSaleType !== 'wait') return HelperSettings.presale.term
  switch (operation) {
    case OPERATION_BUDGET:
      return 'Orçamento'
    case OPERATION_SALE_RETURN:
      return 'Devolução de venda'
    case OPERATION_SALE:
      return serviceOrder?.code ? `Venda - OS nº ${serviceOrder.code}` : 'Venda'
    default:
      return operation
  }
}
