import { sumBy } from '@/helper/Function/lists'
import { toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import { getComboItemDiscount } from './comboLines'

/** What a combo or a packaging voucher gives on the line, in reais: no operator granted it, and no sale discount replaces it. */
export function getKeptDiscount(line: Partial<SaleProduct>): number {
  return (toCents(getComboItemDiscount(line)) + toCents(line.returnableDiscount)) / 100
}

export function sumKeptDiscounts(lines: readonly Partial<SaleProduct>[]): number {
  return sumBy(lines, line => (line.cancelled ? 0 : toCents(getKeptDiscount(line)))) / 100
}
