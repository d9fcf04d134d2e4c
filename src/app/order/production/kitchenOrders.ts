/**
 * What the kitchen has yet to hear of. An order is kept before it is first sent, so that neither a dead
 * line nor a power cut loses it, and forgotten once the Portal has it.
 */

import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getHttpStatus } from '@/sync/client/getHttpStatus'

const PREFIX = 'kitchenOrder/'
/** Shorter than a night: what the last guests ordered without the line would be cooked for nobody in the morning. */
export const KITCHEN_ORDER_LIFE_MS = 6 * 3_600_000
/** Longer than any try takes: whoever took the order by then has lost it, as in a power cut. */
const TRY_MS = 60_000

/** What was entered or added to a line of a presale since the presale was read. */
export interface NewKitchenLine {
  iddocumentproduct: string
  internal_uuid: string
  /** How much the kitchen has yet to hear of, and how much it knew before. */
  quantity: number
  known: number
}

export interface KitchenOrder {
  /** Null while nobody has paid for it: a waiter's order. */
  iddocument: string | null
  /** In milliseconds. */
  since: number
  /** It could not be sent at first. */
  isLate: boolean
  salePriority: boolean
  /** The pizzas of a direct sale: the operator is told when the kitchen does not get them. */
  pizzaProductIds?: readonly string[]
  preSale?: PreSaleOrder
  /** An order of iFood, made as soon as it is accepted. */
  idifoodorder?: string
  /** The kitchen has it already, as it was before its customer changed it. */
  isChange?: boolean
}

/** The Portal has the items of a presale made by itself, but for those that never reached it. */
export interface PreSaleOrder {
  idpresale: string
  presaletype: string
  /** The kitchen hears of the items once somebody confirms them, not as they are saved. */
  needsConfirmation: boolean
  newLines: NewKitchenLine[]
  /** The last save got no answer. */
  lacksLines: boolean
}

/** With the moment at which somebody began to send it; 0 while it waits. */
type KeptOrder = KitchenOrder & { takenAt: number }

/** Under the id of its presale or iFood order, or else of its document. */
export async function keepKitchenOrder(order: Omit<KitchenOrder, 'since' | 'isLate'>): Promise<void> {
  const value: KeptOrder = { ...order, since: trustedNow().getTime(), isLate: false, takenAt: 0 }
  await db.meta.put({ key: PREFIX + (order.preSale?.idpresale ?? order.idifoodorder ?? order.iddocument), value })
}

export async function forgetKitchenOrder(id: string): Promise<void> {
  await db.meta.delete(PREFIX + id)
}

/** All of the sale has been sent otherwise. */
export async function forgetKitchenOrdersOf(iddocument: string): Promise<void> {
  const kept = db.meta.where('key').startsWith(PREFIX)
  await kept.filter(({ value }) => (value as KeptOrder).iddocument === iddocument).delete()
}

/** The ids under which orders wait, the oldest first. */
export async function listKitchenOrders(): Promise<string[]> {
  const rows = await db.meta.where('key').startsWith(PREFIX).toArray()
  const orders = rows.map(({ key, value }) => ({ id: key.slice(PREFIX.length), since: (value as KeptOrder).since }))
  return orders.sort((a, b) => a.since - b.since).map(({ id }) => id)
}

/**
 * Has an order sent, if it still waits and its sale was not cancelled. Throws when that fails; only what the Portal
 * refuses does not wait any longer. Answers false while somebody else sends it: sent by two, it would be cooked twice.
 */
export async function sendKept(id: string, send: (order: KitchenOrder) => Promise<unknown>): Promise<boolean> {
  const key = PREFIX + id
  const order = await takeOrder(key)
  if (!order) return order === null
  // Sent by hand meanwhile, the order is gone and must not come back; one that was kept anew still waits.
  const findTaken = () =>
    db.meta
      .where('key')
      .equals(key)
      .filter(({ value }) => (value as KeptOrder).takenAt === order.takenAt)
  try {
    if (await isStillWanted(order)) await send(order)
  } catch (error) {
    if (isRefusal(error)) await findTaken().delete()
    else await findTaken().modify({ value: { ...order, isLate: true, takenAt: 0 } })
    throw error
  }
  await findTaken().delete()
  return true
}

/** The Portal understood the order and does not take it: asked again, it would say the same. */
export function isRefusal(error: unknown): boolean {
  const status = getHttpStatus(error)
  return status !== null && (status < 500 || status === 501)
}

/** Null when there is none, undefined while somebody else has it. */
function takeOrder(key: string): Promise<KeptOrder | null | undefined> {
  const takenAt = Date.now()
  return db.transaction('rw', db.meta, async () => {
    const kept = (await db.meta.get(key))?.value as KeptOrder | undefined
    if (!kept) return null
    if (takenAt - kept.takenAt < TRY_MS) return undefined
    const taken = { ...kept, takenAt }
    await db.meta.put({ key, value: taken })
    return taken
  })
}

async function isStillWanted({ iddocument, idifoodorder, isChange, since }: KitchenOrder): Promise<boolean> {
  const ordered = idifoodorder ? await db.ifoodorder.get(idifoodorder) : null
  if ((ordered?.senttoproduction && !isChange) || ordered?.status === 'CANCELLED') return false
  const document = iddocument ? await db.document.get(iddocument) : null
  const orderedAt = document ? Number(document.created) : since
  return document?.status !== 'cancelled' && trustedNow().getTime() - orderedAt < KITCHEN_ORDER_LIFE_MS
}
