import { isFinalStatus } from '@/delivery/order/listOrders'
import { type OrderState, reportConcludedHere, resolveNextStuckOrder, toOrderState } from '@/delivery/order/stuckOrders'
import { db } from '@/helper/Database/database'
import type { Food99OrderRecord } from '@/type/database'
import type { Food99Integration } from './Food99Integration'
import { linkFood99Document } from './linkFood99Document'

/** Asks the Portal what became of an order, and writes it down. */
export async function resolveFood99Order(
  food99: Food99Integration,
  { idfood99order: orderId }: Pick<Food99OrderRecord, 'idfood99order'>,
): Promise<OrderState> {
  const answer = await food99.fetchOrderStatus(orderId).catch(() => null)
  if (answer?.known) {
    const { status, confirmation, concludedWithoutFood99 } = answer
    await linkFood99Document(orderId, answer, food99.ownDeviceId())
    await food99.updateDbOrder(orderId, {
      ...(status && { status }),
      ...(confirmation && { confirmation }),
      ...(isFinalStatus(status) && { locallyconcluded: concludedWithoutFood99 }),
    })
    await food99.refreshList()
  }
  return toOrderState(answer && { ...answer, concludedBySystem: answer.concludedWithoutFood99 })
}

export async function concludeFood99Order(food99: Food99Integration, orderId: string): Promise<void> {
  await food99.updateDbOrder(orderId, { status: 'CONCLUDED', locallyconcluded: true })
  await food99.refreshList()
  reportConcludedHere(food99, orderId, { order: `${orderId} da 99Food`, source: 'a nuvem' })
}

export async function resolveStuckFood99Orders(food99: Food99Integration): Promise<void> {
  if (!food99.settings.active) return
  await resolveNextStuckOrder(
    food99,
    db.food99order,
    row => resolveFood99Order(food99, row),
    orderId => concludeFood99Order(food99, orderId),
  )
}
