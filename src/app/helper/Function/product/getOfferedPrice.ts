import { parsePositiveNumber } from '@/helper/Function/numbers'
import type { ProductRecord } from '@/type/database'

/** What the shop announces a product at. An offer is only shown: the Portal sends the promotion that makes it up. */
export function getOfferedPrice({ offer_price, price }: Pick<ProductRecord, 'offer_price' | 'price'>): number {
  return parsePositiveNumber(offer_price) ?? price
}
