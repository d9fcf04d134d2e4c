import type { AppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { isServiceKind } from '@/helper/Function/product/serviceKind'
import { escapeHtml } from '@/helper/Function/text'
import {
  checkProductStock,
  STOCK_STATUS_INSUFFICIENT,
  STOCK_STATUS_UNVERIFIED,
  warnStockUnverified,
} from '@/payment/portal/stockCheck'
import type { ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import { OPERATION_SALE_RETURN } from '@/type/sale'

/** How much of a product these lines hold. */
function countHeld(lines: readonly SaleProduct[], idproduct: string): number {
  return sumBy(lines, line => (line.idproduct === idproduct && !line.cancelled ? line.quantity : 0))
}

/**
 * Shops that sell only what they have ask the Portal: whether there is enough for what is added and what the sale holds of the
 * product already. Null when it may be sold; without the network the sale goes on.
 */
export async function findStockRefusal(
  { HelperSettings, SceneSale }: AppState,
  { idproduct, item_kind }: Pick<ProductRecord, 'idproduct' | 'item_kind'>,
  added: number,
): Promise<string | null> {
  const { active, preventOutOfStockSale } = HelperSettings.stock
  const isReturn = SceneSale.operation === OPERATION_SALE_RETURN
  if (!active || !preventOutOfStockSale || added <= 0 || isReturn || isServiceKind(item_kind)) return null
  try {
    const { status } = await checkProductStock(
      idproduct,
      roundDecimals(countHeld(SceneSale.productList, idproduct) + added, 6),
    )
    if (status === STOCK_STATUS_UNVERIFIED) warnStockUnverified()
    return status === STOCK_STATUS_INSUFFICIENT ? 'Produto sem estoque suficiente para a venda.' : null
  } catch (error) {
    return escapeHtml(getErrorMessage(error))
  }
}
