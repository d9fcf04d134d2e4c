import { sumBy } from '@/helper/Function/lists'
import { toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import { type DiscountedLine, getComboItemDiscount } from './comboLines'

/**
 * Who gave a line's `total_discount`. Each of these sources notes its part in a field of its own; the rest is the operators'.
 * A further discount of theirs, on the line or on the whole sale, replaces that rest alone, and it alone counts towards their
 * limit. What was spread over the whole sale is a part of `prorated_discount` too. Promotions lie beside it, in `total_promotion`.
 */
const KEPT_DISCOUNTS = {
  comboDiscount: { isOnWholeSale: false, read: getComboItemDiscount },
  clubDiscount: { isOnWholeSale: false, read: line => line.clubDiscount },
  clubSaleDiscount: { isOnWholeSale: true, read: line => line.clubSaleDiscount },
  returnableDiscount: { isOnWholeSale: true, read: line => line.returnableDiscount },
  marketplaceDiscount: { isOnWholeSale: true, read: line => line.marketplaceDiscount },
} as const satisfies Partial<Record<keyof SaleProduct, KeptDiscount>>

interface KeptDiscount {
  isOnWholeSale: boolean
  /** In reais. */
  read: (line: DiscountedLine) => number | undefined
}

/** A combo gives its part with the line; the others come later. */
export type KeptDiscountSource = Exclude<keyof typeof KEPT_DISCOUNTS, 'comboDiscount'>

const sumParts = (line: DiscountedLine, parts: readonly KeptDiscount[]) =>
  sumBy(parts, ({ read }) => toCents(read(line))) / 100

const ALL = Object.values(KEPT_DISCOUNTS)
const ON_WHOLE_SALE = ALL.filter(({ isOnWholeSale }) => isOnWholeSale)

/** What stays of the line's discount whatever an operator gives, in reais. */
export const getKeptDiscount = (line: DiscountedLine): number => sumParts(line, ALL)

/** The part of that discount that was given on the whole sale. */
export const getKeptSaleDiscount = (line: DiscountedLine): number => sumParts(line, ON_WHOLE_SALE)

/** What operators gave on the line, in reais. */
export function getOperatorDiscount(line: DiscountedLine): number {
  const discount = line.total_discount ?? (line.unit_discount ?? 0) * (line.quantity ?? 0)
  return Math.max(0, toCents(discount) - toCents(getKeptDiscount(line))) / 100
}

export function sumKeptDiscounts(lines: readonly DiscountedLine[]): number {
  return sumBy(lines, line => (line.cancelled ? 0 : toCents(getKeptDiscount(line)))) / 100
}
