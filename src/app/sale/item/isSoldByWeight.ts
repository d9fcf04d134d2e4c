import type { ProductRecord } from '@/type/database'

/** Weighed at the counter; what is counted in units is not, whatever its record says of the scale. */
export function isSoldByWeight({ weight_balance, unit }: Pick<ProductRecord, 'weight_balance' | 'unit'>): boolean {
  return Boolean(weight_balance) && unit?.toUpperCase() !== 'UN'
}
