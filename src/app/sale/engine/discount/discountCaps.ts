import type { SaleProduct } from '@/type/SaleProduct'

/** The most that a line, or the lines of a combo, may be discounted. */
export interface DiscountCap {
  maxDiscountCents: number
  /** In reais. */
  maxDiscount: number
  maxPercent: number
  hasPromotion: boolean
}

export function getItemDiscountCap(_line: SaleProduct): DiscountCap {
  throw new Error('getItemDiscountCap is not filled in yet')
}

export function getComboGroupDiscountCap(
  _productList: readonly SaleProduct[],
  _indexes: readonly number[],
): DiscountCap & { capsCents: number[]; netCents: number } {
  throw new Error('getComboGroupDiscountCap is not filled in yet')
}

/** Puts the operator discount of a combo wholly on one of its lines. */
export function gatherComboGroupDiscount(_productList: readonly SaleProduct[], _index: number): SaleProduct[] {
  throw new Error('gatherComboGroupDiscount is not filled in yet')
}

export function applyComboGroupDiscount(
  _productList: readonly SaleProduct[],
  _indexes: readonly number[],
  _sharesCents: readonly number[],
): SaleProduct[] {
  throw new Error('applyComboGroupDiscount is not filled in yet')
}
