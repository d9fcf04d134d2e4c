import { toCents } from '@/sale/totals/splitCents'

const ROUNDING_CENTS = 2

/** The items of an order are rounded one by one, in its sale as well as in a bag that is weighed again: that changes nothing. */
export function isSameAmount(one: unknown, other: unknown): boolean {
  return Math.abs(toCents(one) - toCents(other)) <= ROUNDING_CENTS
}
