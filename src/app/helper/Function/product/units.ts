import { formatNumber, roundDecimals } from '@/helper/Function/numbers'
import type { ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'

const UNIT_DECIMALS: Record<string, number> = { KG: 3, LT: 3, ML: 3, MT: 2 }
const FRACTION_DECIMALS = 3

/** Decimals that every quantity in that unit has. */
export function getUnitDecimals(unit: string | null | undefined): number {
  return UNIT_DECIMALS[(unit ?? '').toUpperCase()] ?? 0
}

/** A quantity as people read it: with the decimals of its unit, or with more when it has a fraction beyond them. */
export function formatQuantity(quantity: number, unit: string | null | undefined): string {
  const decimals = getUnitDecimals(unit)
  return formatNumber(quantity, roundDecimals(quantity, decimals) === quantity ? decimals : FRACTION_DECIMALS)
}

/** The pieces that a quantity counts as: a part of a unit, and whatever is measured, is one. */
export function countPieces(quantity: number, unit: string | null | undefined): number {
  return getUnitDecimals(unit) > 0 || !Number.isInteger(quantity) ? 1 : quantity
}

/** Whether its quantity was weighed, or is a part of a unit. */
export function isWeighedLine({
  quantity,
  variable_weight,
}: Pick<SaleProduct, 'quantity' | 'variable_weight'>): boolean {
  return Number(variable_weight) === 1 || !Number.isInteger(quantity)
}

type Measured = Pick<ProductRecord, 'unit' | 'fractional_sale' | 'weight_balance'>

/** Sold in parts of its unit: its quantity is asked for each time. */
export function isFractionalProduct({ unit, fractional_sale }: Measured): boolean {
  const isMeasured = ['ML', 'MT'].includes((unit ?? '').toUpperCase())
  return getUnitDecimals(unit) > 0 && (Boolean(fractional_sale) || isMeasured)
}

/** Sold in parts of its unit, but not weighed on the scale: its quantity is typed. */
export function isManualFractionalProduct(product: Measured): boolean {
  const isWeighed = Boolean(product.weight_balance) && (product.unit ?? '').toUpperCase() !== 'UN'
  return isFractionalProduct(product) && !isWeighed
}
