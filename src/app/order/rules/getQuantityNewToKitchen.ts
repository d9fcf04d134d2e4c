import { roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'

/** How much of a line the kitchen has not heard of: all that was not in a comanda when the comanda was read. */
export function getQuantityNewToKitchen({ cancelled, quantity, kitchen_quantity = 0 }: SaleProduct): number {
  return cancelled ? 0 : Math.max(0, roundDecimals(quantity - kitchen_quantity, 3))
}
