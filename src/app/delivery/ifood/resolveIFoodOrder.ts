import * as v from 'valibot'
import { askPortal } from '@/delivery/order/askPortal'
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
import { flag, textOrNull } from '@/helper/Function/lenientFields'
import { reportError } from '@/helper/Function/report/reportError'
import type { IFoodOrderRecord } from '@/type/database'
import type { IFoodIntegration } from './IFoodIntegration'
import { getRefusalOf } from './merchantApi'
import { refreshIFoodOrderList } from './refreshIFoodOrderList'

const StatusAnswer = v.object({ known: v.boolean(), status: textOrNull, concludedWithoutIFood: flag })

/** Asks what became of an order, and writes it down when it has ended. */
export async function resolveIFoodOrder(ifood: IFoodIntegration, row: IFoodOrderRecord): Promise<OrderState> {
  if (!ifood.isCloudManaged()) return resolveOldOrder(ifood, row)
  const answer = await askPortal('/ifood/order-status', { orderId: row.idifoodorder })
    .then(body => v.parse(StatusAnswer, body))
    .catch(() => null)
  if (!answer) return NOT_CONTACTED
  if (!answer.known) return UNAVAILABLE
  const { status, concludedWithoutIFood } = answer
  if (!isFinalStatus(status)) return STILL_OPEN
  await changeOrder(ifood, row.idifoodorder, { status, locallyconcluded: concludedWithoutIFood })
  return { ...NOT_CONTACTED, contacted: true, status, concludedBySystem: concludedWithoutIFood }
}

/** iFood has no call for an order's status: it is told by whether the order can still be cancelled. */
export async function resolveOldOrder(ifood: IFoodIntegration, row: IFoodOrderRecord): Promise<OrderState> {
  try {
    await ifood.apiCancellationReasons(row.idifoodorder)
    return STILL_OPEN
  } catch (error) {
    return learnFromRefusedReasons(ifood, row.idifoodorder, error)
  }
}

/** Reads the failure of a call for the cancellation reasons, and stores the status that it tells. */
export async function learnFromRefusedReasons(
  ifood: IFoodIntegration,
  orderId: string,
  error: unknown,
): Promise<OrderState> {
  const refusal = getRefusalOf(error)
  const status = refusal.message.includes('already cancelled')
    ? 'CANCELLED'
    : refusal.status === 204
      ? 'CONCLUDED'
      : null
  if (status) await changeOrder(ifood, orderId, { status })
  const unavailable = [400, 403, 404].includes(refusal.status ?? 0) || refusal.code === 'OrderNotFound'
  return { ...NOT_CONTACTED, status, contacted: refusal.status !== null, unavailable }
}

export async function concludeIFoodOrder(ifood: IFoodIntegration, orderId: string): Promise<void> {
  await changeOrder(ifood, orderId, { status: 'CONCLUDED', locallyconcluded: true })
  ifood.log(`Pedido ${orderId} encerrado localmente pelo PDV.`)
  const text = `Pedido ${orderId} encerrado localmente pelo PDV: o iFood nao confirmou o estado dele e o pedido esta parado ha mais de ${CONCLUDE_AFTER_HOURS}h.`
  reportError('low', 'ifood-order', text)
}

/** Looks at one stuck order. */
export async function resolveStuckIFoodOrders(ifood: IFoodIntegration): Promise<void> {
  const { active, refreshToken } = ifood.settings
  if (!active || (!ifood.isCloudManaged() && !refreshToken)) return
  const row = await takeNextStuckOrder(ifood, db.ifoodorder)
  if (row && isForgotten(row, await resolveIFoodOrder(ifood, row))) await concludeIFoodOrder(ifood, row.idifoodorder)
}

async function changeOrder(ifood: IFoodIntegration, orderId: string, changes: Partial<IFoodOrderRecord>) {
  await db.ifoodorder.update(orderId, changes)
  await ifood.dispatch(refreshIFoodOrderList())
}
