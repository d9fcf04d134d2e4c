/** An order whose last message never came would stay in progress for ever. */

import type { Table } from 'dexie'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { listOpenOrders, type OrderRow } from './listOrders'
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
export const UNAVAILABLE: OrderState = { ...NOT_CONTACTED, contacted: true, unavailable: true }

export function getAgeInHours({ created }: OrderRow): number {
  return (trustedNow().getTime() - Number(created)) / 3_600_000
}

/** The stuck orders in turn, oldest first, one at each call. */
export async function takeNextStuckOrder<Row extends OrderRow>(
  integration: MarketplaceIntegration,
  table: Table<Row, string>,
): Promise<Row | undefined> {
  const stuck = (await listOpenOrders(table)).filter(row => getAgeInHours(row) > STUCK_AFTER_HOURS)
  if (!stuck.length) return undefined
  stuck.sort((a, b) => Number(a.created) - Number(b.created))
  return stuck[integration.stuckOrderCursor++ % stuck.length]
}

/** Only an answer that the order is unknown counts: silence concludes nothing. */
export function isForgotten(row: OrderRow, state: OrderState): boolean {
  return state.unavailable && !state.status && getAgeInHours(row) >= CONCLUDE_AFTER_HOURS
}
