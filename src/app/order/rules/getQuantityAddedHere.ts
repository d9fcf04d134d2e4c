import { roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'

/**
 * How much of a line the open sale has added to what its comanda held when that was read. The kitchen has not heard of it:
 * whoever put the rest there has told it.
 */
export function getQuantityAddedHere({ cancelled, quantity, presale_quantity = 0 }: SaleProduct): number {
  return cancelled ? 0 : Math.max(0, roundDecimals(quantity - presale_quantity, 3))
}
