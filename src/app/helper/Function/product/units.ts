import type { ProductRecord } from '@/type/database'

const UNIT_DECIMALS: Record<string, number> = { KG: 3, LT: 3, ML: 3, MT: 2 }

/** Decimals of a quantity in that unit. */
export function getUnitDecimals(unit: string | null | undefined): number {
  return UNIT_DECIMALS[(unit ?? '').toUpperCase()] ?? 0
}

type Measured = Pick<ProductRecord, 'unit' | 'fractional_sale' | 'weight_balance'>

/** Sold in parts of its unit. */
export function isFractionalProduct({ unit, fractional_sale }: Measured): boolean {
  const isMeasured = ['ML', 'MT'].includes((unit ?? '').toUpperCase())
  return getUnitDecimals(unit) > 0 && (Boolean(fractional_sale) || isMeasured)
}

/** Sold in parts of its unit, but not weighed on the scale: its quantity is typed. */
export function isManualFractionalProduct(product: Measured): boolean {
  const isWeighed = Boolean(product.weight_balance) && (product.unit ?? '').toUpperCase() !== 'UN'
  return isFractionalProduct(product) && !isWeighed
}
