import type { SceneSaleState } from '@/type/SceneSale'
import type { SaleStatus } from '@/type/sale'

/** Looks at a sale that is about to take the next item, and answers the status in which it must wait instead. */
export type SaleHold = (sale: SceneSaleState) => SaleStatus | null

const holds = new Set<SaleHold>()

/**
 * Lets something outside the sale, such as the scale under the bags, hold it: every entry ends by waiting for the next
 * product, which would lift a hold that only wrote a status. Gives the hold's remover.
 */
export function addSaleHold(hold: SaleHold): () => void {
  holds.add(hold)
  return () => {
    holds.delete(hold)
  }
}

export function findSaleHold(sale: SceneSaleState): SaleStatus | null {
  for (const hold of holds) {
    const status = hold(sale)
    if (status) return status
  }
  return null
}
