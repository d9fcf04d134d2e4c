import { isFinalStatus } from '@/delivery/order/listOrders'
import {
  CONCLUDE_AFTER_HOURS,
  isForgotten,
  NOT_CONTACTED,
  type OrderState,
  STILL_OPEN,
  takeNextStuckOrder,
  UNAVAILABLE,
} from '@/delivery/order/stuckOrders'
import { db } from '@/helper/Database/database'
import { reportError } from '@/helper/Function/report/reportError'
import type { Food99OrderRecord } from '@/type/database'
import type { Food99Integration } from './Food99Integration'
import { linkFood99Document } from './linkFood99Document'

/** Asks the Portal what became of an order, and writes it down. */
export async function resolveFood99Order(food99: Food99Integration, row: Food99OrderRecord): Promise<OrderState> {
  const orderId = row.idfood99order
  const answer = await food99.fetchOrderStatus(orderId).catch(() => null)
  if (!answer) return NOT_CONTACTED
  if (!answer.known) return UNAVAILABLE
  const { status, confirmation, concludedWithoutFood99 } = answer
  await linkFood99Document(orderId, answer, food99.ownDeviceId())
  await food99.updateDbOrder(orderId, {
    ...(status && { status }),
    ...(confirmation && { confirmation }),
    ...(isFinalStatus(status) && { locallyconcluded: concludedWithoutFood99 }),
  })
  await food99.refreshList()
  if (!isFinalStatus(status)) return STILL_OPEN
  return { ...NOT_CONTACTED, contacted: true, status, concludedBySystem: concludedWithoutFood99 }
}

export async function concludeFood99Order(food99: Food99Integration, orderId: string): Promise<void> {
  await food99.updateDbOrder(orderId, { status: 'CONCLUDED', locallyconcluded: true })
  await food99.refreshList()
  food99.log(`Pedido ${orderId} encerrado localmente pelo PDV.`)
  const text = `Pedido ${orderId} da 99Food encerrado localmente pelo PDV: a nuvem nao confirmou o estado dele e o pedido esta parado ha mais de ${CONCLUDE_AFTER_HOURS}h.`
  reportError('low', 'food99-order', text)
}

/** Looks at one stuck order. */
export async function resolveStuckFood99Orders(food99: Food99Integration): Promise<void> {
  if (!food99.settings.active) return
  const row = await takeNextStuckOrder(food99, db.food99order)
  if (row && isForgotten(row, await resolveFood99Order(food99, row)))
    await concludeFood99Order(food99, row.idfood99order)
}
