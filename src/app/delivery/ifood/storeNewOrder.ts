import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import type { IFoodOrderRecord } from '@/type/database'
import type { RawIFoodDetail } from './IFoodOrderDetail'

/** Answers the new row; null when an event or an import stored the order first. */
export function storeNewOrder(orderId: string, detail: RawIFoodDetail): Promise<IFoodOrderRecord | null> {
  const row = { idifoodorder: orderId, status: 'PLACED', detail: JSON.stringify(detail), created: trustedNow() }
  return db.transaction('rw', db.ifoodorder, async () => {
    if (await db.ifoodorder.get(orderId)) return null
    await db.ifoodorder.add(row)
    return row
  })
}
