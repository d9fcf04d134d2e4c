import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import type { PromotionRule } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'

/** Whether an input, one value or a list of them, names this id or code. The Portal may write either as a number. */
export function names(input: unknown, value: string | null): boolean {
  const isSame = (entry: unknown) => entry === value || (typeof entry === 'number' && String(entry) === value)
  return value !== null && (Array.isArray(input) ? input.some(isSame) : isSame(input))
}

export function sharesTag(line: SaleProduct, producttag: unknown): boolean {
  return Array.isArray(producttag) && Array.isArray(line.tags) && line.tags.some(tag => names(producttag, tag))
}

/** Whether a quantity condition counts this line. An empty list of codes matches none. */
export function matchesCondition(line: SaleProduct, { way, inputs }: PromotionRule): boolean {
  if (line.cancelled) return false
  if (way === 'any_product') return true
  if (way === 'product_tags') return sharesTag(line, inputs?.producttag)
  if (way !== 'specific_product' || !names(inputs?.idproduct, line.idproduct)) return false
  return !Array.isArray(inputs?.codes) || names(inputs.codes, line.product_code)
}

export function sumConditionQuantity(lines: readonly SaleProduct[], condition: PromotionRule) {
  const matchedProducts = lines.filter(line => matchesCondition(line, condition))
  const total = sumBy(matchedProducts, line => line.quantity)
  return {
    // Weights add up to 0.9999999999999999 where the customer has taken a whole kilogram.
    totalQuantity: roundDecimals(total, 6),
    conditionProductIds: [...new Set(matchedProducts.map(line => line.idproduct))],
    matchedProducts,
  }
}
