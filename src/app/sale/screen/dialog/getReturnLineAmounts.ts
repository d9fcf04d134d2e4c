import { roundDecimals } from '@/helper/Function/numbers'
import type { ReturnProduct } from '@/type/SceneSale'

/** What one unit was given off, and what the customer paid for the whole line. */
export function getReturnLineAmounts(line: ReturnProduct): { unitDiscount: number; total: number } {
  const { quantity, price } = line
  const totalOf = (total: number | null | undefined, unitValue = 0) => total ?? roundDecimals(unitValue * quantity, 4)
  const discount = totalOf(line.total_discount, line.unit_discount)
  const promotion = totalOf(line.total_promotion, line.unit_promotion)
  const surcharge = totalOf(line.total_surcharge, line.unit_surcharge)
  return {
    unitDiscount: (line.unit_discount ?? 0) + (line.unit_promotion ?? 0),
    total: roundDecimals(roundDecimals(price * quantity, 2) + surcharge - discount - promotion, 2),
  }
}
