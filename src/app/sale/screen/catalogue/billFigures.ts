import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'

/** What is weighed counts as one item. */
export function countOrderedItems(productList: readonly SaleProduct[]): number {
  const lines = productList.filter(line => !line.cancelled)
  return roundDecimals(
    sumBy(lines, line => (line.product_unit === 'KG' ? 1 : line.quantity)),
    3,
  )
}

/** Equal shares in whole cents; the last person pays what is left over. */
export function splitBill(total: number, people: number): { share: number; last: number } {
  const cents = Math.round(total * 100)
  const share = Math.floor(cents / people)
  return { share: share / 100, last: (cents - share * (people - 1)) / 100 }
}
