/** What surely never left for the kitchen. It waits for the line, and goes by itself: nothing else can without being cooked twice. */

import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getHttpStatus } from '@/sync/client/getHttpStatus'

const PREFIX = 'kitchenOrder/'
/** After so long somebody has told the kitchen: of an order as of a ticket. */
export const KITCHEN_WAIT_MS = 30 * 60_000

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
  salePriority?: boolean
  /** The pizzas of a direct sale: the operator is told when the kitchen does not get them. */
  pizzaProductIds?: readonly string[]
  preSale?: PreSaleOrder
  /** An order of iFood, made as soon as it is accepted. */
  idifoodorder?: string
  /** The kitchen has the order already, as it was before its customer changed it. */
  isChange?: boolean
  /** The operator sends it again. */
  manual?: boolean
  /** Since when it waits for the line, in milliseconds. */
  since?: number
}

/** The Portal has the items of a presale made by itself, but for those that never reached it. */
export interface PreSaleOrder {
  idpresale: string
  presaletype: string
  /** The kitchen hears of the items once somebody confirms them, not as they are saved. */
  needsConfirmation: boolean
  /** None when no production place makes any. */
  newLines: NewKitchenLine[]
  /** The last save got no answer. */
  lacksLines: boolean
}

/** Under the id of its presale or iFood order, or else of its document. */
export async function keepKitchenOrder(order: KitchenOrder): Promise<void> {
  const key = PREFIX + (order.preSale?.idpresale ?? order.idifoodorder ?? order.iddocument)
  await db.meta.put({ key, value: { ...order, since: order.since ?? trustedNow().getTime() } })
}

/** Hands an order out to be sent, once; nothing when none waits, or nobody wants it any more. */
export async function takeKitchenOrder(id: string): Promise<KitchenOrder | undefined> {
  const order = await db.transaction('rw', db.meta, async () => {
    const kept = await db.meta.get(PREFIX + id)
    await db.meta.delete(PREFIX + id)
    return kept?.value as KitchenOrder | undefined
  })
  return order && (await isStillWanted(order)) ? order : undefined
}

/** The operator sends the whole sale: what waits of it must not go as well. */
export async function forgetKitchenOrdersOf(iddocument: string): Promise<void> {
  const kept = db.meta.where('key').startsWith(PREFIX)
  await kept.filter(({ value }) => (value as KitchenOrder).iddocument === iddocument).delete()
}

/** The ids under which orders wait, the oldest first. */
export async function listKitchenOrders(): Promise<string[]> {
  const rows = await db.meta.where('key').startsWith(PREFIX).toArray()
  const getTime = (value: unknown) => (value as KitchenOrder).since ?? 0
  return rows.sort((a, b) => getTime(a.value) - getTime(b.value)).map(({ key }) => key.slice(PREFIX.length))
}

/** The Portal understood the order and does not take it: asked again, it would say the same. */
export function isRefusal(error: unknown): boolean {
  const status = getHttpStatus(error)
  return status !== null && (status < 500 || status === 501)
}

async function isStillWanted({ iddocument, idifoodorder, isChange, since = 0 }: KitchenOrder): Promise<boolean> {
  const ordered = idifoodorder ? await db.ifoodorder.get(idifoodorder) : null
  if ((ordered?.senttoproduction && !isChange) || ordered?.status === 'CANCELLED') return false
  const document = iddocument ? await db.document.get(iddocument) : null
  return document?.status !== 'cancelled' && trustedNow().getTime() - since < KITCHEN_WAIT_MS
}
