import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import type { SceneSaleState } from '@/type/SceneSale'

/**
 * What promotions on a large purchase are measured by. What a method of payment gave or took doesn't count: whoever paid a part
 * by Pix and goes back to the products would lose the promotion that he had.
 */
export function getTotalForPromotions({ productList, totalFinal }: SceneSaleState): number {
  const ofMethods = sumBy(productList, line =>
    line.cancelled ? 0 : (line.prorated_paymentmethod_discount ?? 0) - (line.prorated_paymentmethod_surcharge ?? 0),
  )
  return roundDecimals(totalFinal + ofMethods, 2)
}
