import type { AppState, AppThunk } from '@/core/store'
import { formatMoney, roundDecimals } from '@/helper/Function/numbers'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { calculateSaleTotals } from '@/sale/totals/calculateSaleTotals'
import type { SaleProduct } from '@/type/SaleProduct'
import { OPERATION_SALE_RETURN } from '@/type/sale'
import { isComboItem } from './comboLines'
import { getComplementsPrice } from './getComplementsPrice'
import { isMarketplaceSale } from './isMarketplaceSale'

const isSet = (value: number | null | undefined) => value !== null && value !== undefined

/** Every line at the price that the quantity of its group earns; the same list when nothing changes. */
export function computeWholesalePrices(lines: SaleProduct[], { groupByTags = false } = {}): SaleProduct[] {
  const retailLines = lines.map(removeWholesalePrice)
  const groupOf = (line: SaleProduct) =>
    groupByTags && line.product_tags ? `TAG-${line.product_tags}` : `ID-${line.idproduct}`
  const groupQuantities = new Map<string, number>()
  for (const line of retailLines) {
    if (line.cancelled || isPizzaItem(line)) continue
    // Weights add up to 0.9999999999999999 where the customer has taken a whole kilogram.
    const quantity = roundDecimals((groupQuantities.get(groupOf(line)) ?? 0) + line.quantity, 6)
    groupQuantities.set(groupOf(line), quantity)
  }
  const priced = retailLines.map((line, index) => {
    const original = lines[index] ?? line
    const wholesalePrice = Number(line.wholesale_price) || 0
    const wholesaleQuantity = Number(line.wholesale_quantity) || 0
    const isEarned = wholesaleQuantity > 0 && (groupQuantities.get(groupOf(line)) ?? 0) >= wholesaleQuantity
    const price = roundDecimals(wholesalePrice + getComplementsPrice(line.complements), 8)
    if (!takesWholesalePrice(line) || !isEarned || wholesalePrice <= 0 || price >= line.price) {
      return line.price === original.price && !original.is_wholesale ? original : line
    }
    if (original.is_wholesale && original.price === price) return original
    return { ...line, price, is_wholesale: true, price_before_wholesale: line.price }
  })
  return priced.every((line, index) => line === lines[index]) ? lines : priced
}

function takesWholesalePrice(line: SaleProduct): boolean {
  return (
    !line.cancelled &&
    !line.is_wholesale &&
    !line.verantis_benefit_applied &&
    !isSet(line.price_before_manual_edit) &&
    !isFromServiceOrder(line) &&
    !isComboItem(line) &&
    !isPizzaItem(line)
  )
}

/** The line at the price it had before; one whose price was typed since keeps that. */
export function removeWholesalePrice(line: SaleProduct): SaleProduct {
  const { price_before_wholesale: price } = line
  if (line.cancelled || line.verantis_benefit_applied || price === null || price === undefined) return line
  return {
    ...line,
    price: isSet(line.price_before_manual_edit) ? line.price : price,
    is_wholesale: false,
    price_before_wholesale: null,
  }
}

/** The lines of this sale at the prices that their quantities earn; the same list when nothing changes. */
export function priceByQuantity(
  { SceneSale, HelperSettings }: Pick<AppState, 'SceneSale' | 'HelperSettings'>,
  productList: SaleProduct[] = SceneSale.productList,
): SaleProduct[] {
  if (SceneSale.operation === OPERATION_SALE_RETURN || isMarketplaceSale(SceneSale)) return productList
  return computeWholesalePrices(productList, {
    groupByTags: HelperSettings.general.applyWholesalePriceUsingProductTags,
  })
}

/** Prices the sale's lines by their quantities; answers a text for each line that is newly at its wholesale price. */
export function applyWholesalePrices(): AppThunk<Promise<string[]>> {
  return async (dispatch, getState) => {
    const before = getState().SceneSale.productList
    const after = priceByQuantity(getState())
    if (after === before) return []
    dispatch(updateSaleReducer({ productList: after }))
    await dispatch(calculateSaleTotals())
    return after
      .filter((line, index) => line.is_wholesale && !before[index]?.is_wholesale)
      .map(line => `Produto "${line.product_name}" atualizado para o preço atacado de ${formatMoney(line.price)}.`)
  }
}
