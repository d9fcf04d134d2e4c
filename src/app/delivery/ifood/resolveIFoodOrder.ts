/*
 * Finds out how orders that got stuck have ended, and stores the result. Cloud-managed orders are
 * asked about at the Portal; for the others, a refused call for cancellation reasons reveals the
 * status. Each change goes through changeOrder, which writes the row before it refreshes the list,
 * as the list is read from the database.
 */
import * as v from 'valibot'
import { askPortal } from '@/delivery/order/askPortal'
import { isFinalStatus } from '@/delivery/order/listOrders'
import { refreshIFoodOrderList } from '@/delivery/order/refreshOrderList'
import {
  NOT_CONTACTED,
  type OrderState,
  reportConcludedHere,
  resolveNextStuckOrder,
  STILL_OPEN,
  toOrderState,
} from '@/delivery/order/stuckOrders'
import { db } from '@/helper/Database/database'
import { flag, textOrNull } from '@/helper/Function/lenientFields'
import type { IFoodOrderRecord } from '@/type/database'
import type { IFoodIntegration } from './IFoodIntegration'
import { getRefusalOf } from './merchantApi'

const StatusAnswer = v.object({ known: v.boolean(), status: textOrNull, concludedWithoutIFood: flag })

/** Asks what became of an order, and writes it down when it has ended. */
export async function resolveIFoodOrder(
  ifood: IFoodIntegration,
  row: Pick<IFoodOrderRecord, 'idifoodorder'>,
): Promise<OrderState> {
  if (!ifood.isCloudManaged()) return resolveOldOrder(ifood, row)
  // A failed request and an answer of the wrong shape both become null, so neither changes the
  // row.
  const answer = await askPortal('/ifood/order-status', { orderId: row.idifoodorder })
    .then(body => v.parse(StatusAnswer, body))
    .catch(() => null)
  // A status that isn't final is passed on in the result but not stored.
  if (answer?.known && isFinalStatus(answer.status)) {
    const { status, concludedWithoutIFood } = answer
    await changeOrder(ifood, row.idifoodorder, { status, locallyconcluded: concludedWithoutIFood })
  }
  return toOrderState(answer && { ...answer, concludedBySystem: answer.concludedWithoutIFood })
}

/** iFood has no call for an order's status: it is told by whether the order can still be cancelled. */
export async function resolveOldOrder(
  ifood: IFoodIntegration,
  row: Pick<IFoodOrderRecord, 'idifoodorder'>,
): Promise<OrderState> {
  try {
    // The reasons themselves don't matter here: getting them means that the order is still open.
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
  // The message is tested before the status code. A 204, an answer without content, also arrives
  // here as a failure's cause and counts as concluded.
  const status = refusal.message.includes('already cancelled')
    ? 'CANCELLED'
    : refusal.status === 204
      ? 'CONCLUDED'
      : null
  if (status) await changeOrder(ifood, orderId, { status })
  // A 404 without the cancelled message gives status null, contacted true and unavailable true.
  // Without a response the status is null, which becomes 0 here and matches no code, so contacted
  // is false.
  const unavailable = [400, 403, 404].includes(refusal.status ?? 0) || refusal.code === 'OrderNotFound'
  return { ...NOT_CONTACTED, status, contacted: refusal.status !== null, unavailable }
}

/**
 * Closes the order on this side only; locallyconcluded makes its label read "Concluído no PDV".
 */
export async function concludeIFoodOrder(ifood: IFoodIntegration, orderId: string): Promise<void> {
  await changeOrder(ifood, orderId, { status: 'CONCLUDED', locallyconcluded: true })
  reportConcludedHere(ifood, orderId, { order: orderId, source: 'o iFood' })
}

export async function resolveStuckIFoodOrders(ifood: IFoodIntegration): Promise<void> {
  const { active, refreshToken } = ifood.settings
  // Without cloud management the calls go to iFood directly, so there must be a refreshToken.
  if (!active || (!ifood.isCloudManaged() && !refreshToken)) return
  await resolveNextStuckOrder(
    ifood,
    db.ifoodorder,
    row => resolveIFoodOrder(ifood, row),
    orderId => concludeIFoodOrder(ifood, orderId),
  )
}

async function changeOrder(ifood: IFoodIntegration, orderId: string, changes: Partial<IFoodOrderRecord>) {
  await db.ifoodorder.update(orderId, changes)
  await ifood.dispatch(refreshIFoodOrderList())
}
