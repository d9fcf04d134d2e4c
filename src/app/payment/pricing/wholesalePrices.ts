import type { AppState, AppThunk } from '@/core/store'
import { formatMoney, roundDecimals } from '@/helper/Function/numbers'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { VipLimit } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'
import { getComplementsPrice } from './getComplementsPrice'
import { takesSpecialPrice } from './takesSpecialPrice'
import { arePricesFixed, computeVipPrices, isVipBelowWholesale } from './vipPrices'

const isSet = (value: number | null | undefined) => value !== null && value !== undefined

export interface WholesaleOptions {
  /** Products with the same tags add their quantities up. */
  groupByTags?: boolean
  vipCustomer?: boolean
  vipLimits?: readonly VipLimit[]
  now?: Date
}

/**
 * Every line at its wholesale or its VIP price, whichever it earns and is lower; the same list when nothing changes. The wholesale
 * price is earned by `wholesale_quantity` units of the product in the sale, and then holds for all of them.
 */
export function computeWholesalePrices(
  lines: SaleProduct[],
  { groupByTags = false, vipCustomer = false, vipLimits, now }: WholesaleOptions = {},
): SaleProduct[] {
  const retailLines = computeVipPrices(lines.map(removeWholesalePrice), vipCustomer, vipLimits, now)
  const groupOf = (line: SaleProduct) =>
    groupByTags && line.product_tags ? `TAG-${line.product_tags}` : `ID-${line.idproduct}`
  const groupQuantities = new Map<string, number>()
  for (const line of retailLines) {
    if (line.cancelled || isPizzaItem(line)) continue
    // Weights add up to 0.9999999999999999 where the customer has taken a whole kilogram.
    const quantity = roundDecimals((groupQuantities.get(groupOf(line)) ?? 0) + line.quantity, 6)
    groupQuantities.set(groupOf(line), quantity)
  }
  const wholesaleLines = retailLines.map(line => {
    const wholesalePrice = Number(line.wholesale_price) || 0
    const wholesaleQuantity = Number(line.wholesale_quantity) || 0
    const isEarned = wholesaleQuantity > 0 && (groupQuantities.get(groupOf(line)) ?? 0) >= wholesaleQuantity
    if (!isEarned || wholesalePrice <= 0 || !takesSpecialPrice(line) || isVipBelowWholesale(line)) return line
    const price = roundDecimals(wholesalePrice + getComplementsPrice(line.complements), 8)
    return price < line.price ? { ...line, price, is_wholesale: true, price_before_wholesale: line.price } : line
  })
  // A line that went to its wholesale price leaves its limited VIP units to the others.
  const priced = computeVipPrices(wholesaleLines, vipCustomer, vipLimits, now).map((line, index) => {
    const original = lines[index]
    return original && PRICE_FIELDS.every(field => (line[field] || null) === (original[field] || null))
      ? original
      : line
  })
  return priced.every((line, index) => line === lines[index]) ? lines : priced
}

/** All that the wholesale and the VIP rule write. */
const PRICE_FIELDS = [
  'price',
  'is_wholesale',
  'price_before_wholesale',
  'unit_promotion',
  'total_promotion',
  'applied_promotions',
  'vip_unit_discount',
  'total_vip_discount',
  'vip_quantity',
  'id_vip_promotion',
] as const satisfies readonly (keyof SaleProduct)[]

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
  if (arePricesFixed(SceneSale)) return productList
  return computeWholesalePrices(productList, {
    groupByTags: HelperSettings.general.applyWholesalePriceUsingProductTags,
    vipCustomer: SceneSale.vipCustomer,
    vipLimits: SceneSale.vipLimits,
  })
}

/** Prices the sale's lines by their quantities; answers a text for each line that is newly at its wholesale price. */
export function applyWholesalePrices(): AppThunk<Promise<string[]>> {
  return async (dispatch, getState) => {
    const before = getState().SceneSale.productList
    const after = priceByQuantity(getState())
    if (after === before) return []
    dispatch(updateSaleReducer({ productList: after }))
    return after
      .filter((line, index) => line.is_wholesale && !before[index]?.is_wholesale)
      .map(line => `Produto "${line.product_name}" atualizado para o preço atacado de ${formatMoney(line.price)}.`)
  }
}
