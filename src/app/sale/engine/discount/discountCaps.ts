import { sumBy, sumOf } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { getComboGroupIndexes, getComboItemDiscount, isComboItem } from '@/payment/pricing/comboLines'
import { getLineGrossCents, toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'

/** The most that a line, or the lines of a combo, may be discounted. */
export interface DiscountCap {
  maxDiscountCents: number
  /** In reais. */
  maxDiscount: number
  maxPercent: number
  hasPromotion: boolean
}

const floorPercent = (part: number, whole: number) => (whole > 0 ? Math.floor((part / whole) * 10_000) / 100 : 0)

/** A line with a promotion can be discounted only down to nothing of what it still costs. */
export function getItemDiscountCap(line: SaleProduct): DiscountCap {
  const gross = getLineGrossCents(line)
  const promotion = toCents((line.unit_promotion ?? 0) * line.quantity)
  const maxDiscountCents = Math.max(0, gross - promotion)
  return {
    maxDiscountCents,
    maxDiscount: maxDiscountCents / 100,
    maxPercent: floorPercent(maxDiscountCents, gross),
    hasPromotion: promotion > 0,
  }
}

export function getComboGroupDiscountCap(
  productList: readonly SaleProduct[],
  indexes: readonly number[],
): DiscountCap & { capsCents: number[]; netCents: number } {
  const lines = indexes.flatMap(index => productList[index] ?? [])
  const comboCents = (line: SaleProduct) => toCents(getComboItemDiscount(line))
  const capsCents = lines.map(line => Math.max(0, getItemDiscountCap(line).maxDiscountCents - comboCents(line)))
  const netCents = sumBy(lines, line => getLineGrossCents(line) - comboCents(line))
  const maxDiscountCents = sumOf(capsCents)
  return {
    capsCents,
    netCents,
    maxDiscountCents,
    maxDiscount: maxDiscountCents / 100,
    maxPercent: floorPercent(maxDiscountCents, netCents),
    hasPromotion: false,
  }
}

/** Puts the operator discount of a combo wholly on one of its lines, where it can be typed over. */
export function gatherComboGroupDiscount(productList: readonly SaleProduct[], index: number): SaleProduct[] {
  const indexes = getComboGroupIndexes(productList, index)
  const total = toCents(getOperatorDiscount(productList, indexes))
  return applyComboGroupDiscount(
    productList,
    indexes,
    indexes.map(position => (position === index ? total : 0)),
  )
}

/** What operators gave on the lines, in reais: not what their combo gives. */
export function getOperatorDiscount(productList: readonly SaleProduct[], indexes: readonly number[]): number {
  const cents = indexes.reduce((sum, index) => {
    const line = productList[index]
    return line ? sum + Math.max(0, toCents(line.total_discount) - toCents(getComboItemDiscount(line))) : sum
  }, 0)
  return cents / 100
}

/** Each line of the combo with what the combo gives on it plus its share of the operator's discount. */
export function applyComboGroupDiscount(
  productList: readonly SaleProduct[],
  indexes: readonly number[],
  sharesCents: readonly number[],
): SaleProduct[] {
  const lines = [...productList]
  for (const [position, index] of indexes.entries()) {
    const line = lines[index]
    if (!line) continue
    const comboDiscount = getComboItemDiscount(line)
    lines[index] = {
      ...setLineDiscount(line, comboDiscount + (sharesCents[position] ?? 0) / 100),
      // Lines of older sales tell the combo's part only by their total, which changes here.
      ...(isComboItem(line) && { comboDiscount }),
    }
  }
  return lines
}

/** A discount of its own; what the line had of a discount on the whole sale is gone with it. */
function setLineDiscount(line: SaleProduct, discount: number): SaleProduct {
  const total = roundDecimals(discount, 2)
  return {
    ...line,
    ...(line.prorated_discount && { prorated_discount: 0 }),
    total_discount: total,
    unit_discount: line.quantity > 0 ? roundDecimals(total / line.quantity, 8) : 0,
  }
}
