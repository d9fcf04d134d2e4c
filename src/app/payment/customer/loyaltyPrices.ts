import type { AppThunk } from '@/core/store'
import { roundDecimals } from '@/helper/Function/numbers'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import { getComplementsPrice } from '@/payment/pricing/getComplementsPrice'
import { getLowestPrice, getSalePriceListIds } from '@/payment/pricing/priceLists'
import { arePricesFixed } from '@/payment/pricing/vipPrices'
import { applyWholesalePrices, removeWholesalePrice } from '@/payment/pricing/wholesalePrices'
// biome-ignore lint/suspicious/noImportCycles: a command's end prices the lines anew, which is a command too
import { isSaleKept } from '@/sale/engine/payment/saleBeforePromotions'
// biome-ignore lint/suspicious/noImportCycles: the same
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'

/**
 * Prices the lines by the price lists that are open to the customer, or takes those prices back. Lines with the benefits of
 * paying wait for the next way to the payment. `lines` are all of them, unless told otherwise.
 */
export function applyPriceListsToSale(lines?: readonly SaleProduct[]): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    if (arePricesFixed(sale) || dispatch(isSaleKept())) return
    const { productList } = sale
    const priceListIds = getSalePriceListIds(sale)
    if (priceListIds.length > 0 || productList.some(line => line.price_before_price_list)) {
      const priced = new Map<SaleProduct, SaleProduct>()
      for (const line of lines ?? productList) priced.set(line, await priceByLists(line, priceListIds))
      // A line that was cancelled or changed while the prices were read stays so.
      const current = getState().SceneSale.productList
      dispatch(updateSaleReducer({ productList: current.map(line => priced.get(line) ?? line) }))
    }
    await dispatch(applyWholesalePrices())
  })
}

async function priceByLists(current: SaleProduct, priceListIds: readonly string[]): Promise<SaleProduct> {
  const line = removeWholesalePrice(current)
  const keepsPrice =
    isComboItem(line) || isFromServiceOrder(line) || isPizzaItem(line) || Boolean(line.price_before_manual_edit)
  if (keepsPrice) return line

  const base = line.price_before_price_list || line.price
  const complementsPrice = getComplementsPrice(line.complements)
  const product = { idproduct: line.idproduct, price: base - complementsPrice }
  const price = roundDecimals(((await getLowestPrice(product, priceListIds)) ?? product.price) + complementsPrice, 2)
  if (price < base) return { ...line, price, price_before_price_list: base }
  return line.price_before_price_list ? { ...line, price: base, price_before_price_list: null } : line
}
