/** An order whose last message never came would stay in progress for ever. */

import type { Table } from 'dexie'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { reportError } from '@/helper/Function/report/reportError'
import { getOrderId, isFinalStatus, listOpenOrders, type OrderRow } from './listOrders'
import type { MarketplaceIntegration } from './MarketplaceIntegration'

const STUCK_AFTER_HOURS = 6
export const CONCLUDE_AFTER_HOURS = 24

/** What was learnt by asking for an order. */
export interface OrderState {
  status: 'CONCLUDED' | 'CANCELLED' | null
  /** The marketplace or the Portal answered. */
  contacted: boolean
  stillOpen: boolean
  /** The order is not known there any more. */
  unavailable: boolean
  /** The Portal concluded it without the marketplace. */
  concludedBySystem: boolean
}

export const NOT_CONTACTED: OrderState = {
  status: null,
  contacted: false,
  stillOpen: false,
  unavailable: false,
  concludedBySystem: false,
}
export const STILL_OPEN: OrderState = { ...NOT_CONTACTED, contacted: true, stillOpen: true }
const UNAVAILABLE: OrderState = { ...NOT_CONTACTED, contacted: true, unavailable: true }

/** What the Portal says of an order; null when it did not answer. */
export type PortalOrderStatus = { known: boolean; status: string | null; concludedBySystem: boolean } | null

export function toOrderState(answer: PortalOrderStatus): OrderState {
  if (!answer) return NOT_CONTACTED
  const { known, status, concludedBySystem } = answer
  if (!known) return UNAVAILABLE
  if (!isFinalStatus(status)) return STILL_OPEN
  return { ...NOT_CONTACTED, contacted: true, status, concludedBySystem }
}

export function getAgeInHours({ created }: OrderRow): number {
  return (trustedNow().getTime() - Number(created)) / 3_600_000
}

/** The stuck orders in turn, oldest first, one at each call. */
async function takeNextStuckOrder<Row extends OrderRow>(
  integration: MarketplaceIntegration,
  table: Table<Row, string>,
): Promise<Row | undefined> {
  const stuck = (await listOpenOrders(table)).filter(row => getAgeInHours(row) > STUCK_AFTER_HOURS)
  if (!stuck.length) return undefined
  stuck.sort((a, b) => Number(a.created) - Number(b.created))
  return stuck[integration.stuckOrderCursor++ % stuck.length]
}

/**
 * Asks what became of one stuck order, and concludes it here when nobody knows of it any more. Only an answer that it is
 * unknown counts: silence concludes nothing.
 */
export async function resolveNextStuckOrder<Row extends OrderRow>(
  integration: MarketplaceIntegration,
  table: Table<Row, string>,
  resolve: (row: Row) => Promise<OrderState>,
  conclude: (orderId: string) => Promise<void>,
): Promise<void> {
  const row = await takeNextStuckOrder(integration, table)
  if (!row) return
  const { unavailable, status } = await resolve(row)
  if (unavailable && !status && getAgeInHours(row) >= CONCLUDE_AFTER_HOURS) await conclude(getOrderId(row))
}

/** `order` names it, and `source` who did not say what became of it. */
export function reportConcludedHere(
  integration: MarketplaceIntegration,
  orderId: string,
  { order, source }: { order: string; source: string },
): void {
  integration.log(`Pedido ${orderId} encerrado localmente pelo PDV.`)
  const text = `Pedido ${order} encerrado localmente pelo PDV: ${source} nao confirmou o estado dele e o pedido esta parado ha mais de ${CONCLUDE_AFTER_HOURS}h.`
  reportError('low', `${integration.provider}-order`, text)
}
