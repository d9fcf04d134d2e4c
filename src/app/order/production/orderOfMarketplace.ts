import { readIFoodDetail } from '@/delivery/ifood/IFoodOrderDetail'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import type { SceneSaleState } from '@/type/SceneSale'

/** What was ordered before was made, or nobody wants it any more. */
export const ORDER_LIFE_MS = 6 * 3_600_000
const PAST_THE_KITCHEN = ['READY', 'READY_TO_PICKUP', 'DISPATCHED', 'DELIVERED', 'CONCLUDED']

/** Whether the dishes of the marketplace order that a sale bills were made before: some are billed late, or a second time. */
export async function isOrderMade({ ifoodOrder, food99Order }: SceneSaleState): Promise<boolean> {
  const order = ifoodOrder
    ? await db.ifoodorder.get(ifoodOrder.idifoodorder)
    : food99Order && (await db.food99order.get(food99Order.idfood99order))
  if (!order) return false
  const wantedAt = ifoodOrder ? Date.parse(readIFoodDetail(order.detail).schedule.deliveryDateTimeEnd ?? '') : 0
  const isOld = trustedNow().getTime() - Math.max(Number(order.created), wantedAt || 0) >= ORDER_LIFE_MS
  return isOld || order.senttoproduction === true || PAST_THE_KITCHEN.includes(order.status ?? '')
}

/** The kitchen has what this sale bills: after its coupon is cancelled, the next one must not have it made again. */
export async function markOrderMade(iddocument: string): Promise<void> {
  const made = { senttoproduction: true }
  await Promise.all([
    db.ifoodorder.where({ iddocument }).modify(made),
    db.food99order.where({ iddocument }).modify(made),
  ])
}
