import { roundDecimals } from '@/helper/Function/numbers'

const SMALLEST_QUANTITY = 0.0001

/** A line's total as the value per unit that stands beside it. */
export function perUnit(total: number, quantity: number): number {
  return roundDecimals(total / Math.max(quantity, SMALLEST_QUANTITY), 8)
}
