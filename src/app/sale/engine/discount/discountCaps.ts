import { sumBy, sumOf } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { getComboItemDiscount, isComboItem } from '@/payment/pricing/comboLines'
import { getKeptDiscount, getKeptSaleDiscount } from '@/payment/pricing/keptDiscounts'
import { getLineGrossCents, toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** A discount or surcharge is typed in reais, or in per cent of what it is for. */
export function toReais({ typeOfValueEntered }: SceneSaleState, value: number, base: number): number {
  return typeOfValueEntered === 'percent' ? roundDecimals((base * value) / 100, 2) : value
}

/** The most that a line, or the lines of a combo, may be discounted. */
export interface DiscountCap {
  maxDiscountCents: number
  /** In reais. */
  maxDiscount: number
  maxPercent: number
  hasPromotion: boolean
}

const floorPercent = (part: number, whole: number) => (whole > 0 ? Math.floor((part / whole) * 10_000) / 100 : 0)

/** An operator can discount a line down to nothing of what its promotion and its kept discount leave. */
export function getItemDiscountCap(line: SaleProduct): DiscountCap {
  const gross = getLineGrossCents(line)
  const promotion = toCents((line.unit_promotion ?? 0) * line.quantity)
  const maxDiscountCents = Math.max(0, gross - promotion - toCents(getKeptDiscount(line)))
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
  const capsCents = lines.map(line => getItemDiscountCap(line).maxDiscountCents)
  const netCents = sumBy(lines, line => getLineGrossCents(line) - toCents(getComboItemDiscount(line)))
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

/** Each line with the discount that it keeps plus its share of the operator's. */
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
      ...setOperatorDiscount(line, sharesCents[position] ?? 0),
      // Lines of older sales tell the combo's part only by their total, which changes here.
      ...(isComboItem(line) && { comboDiscount }),
    }
  }
  return lines
}

/** A discount of its own; what the line had of an operator's discount on the whole sale is gone with it. */
function setOperatorDiscount(line: SaleProduct, cents: number): SaleProduct {
  const total = (toCents(getKeptDiscount(line)) + cents) / 100
  return {
    ...line,
    ...(line.prorated_discount && { prorated_discount: getKeptSaleDiscount(line) }),
    total_discount: total,
    unit_discount: line.quantity > 0 ? roundDecimals(total / line.quantity, 8) : 0,
  }
}
