/*
 * Compares the lines of a sale with an earlier picture of them, turns the differences into events
 * and queues these until a sender has delivered them. Each comparison also gives the next picture,
 * which the caller must hand in the next time, or the same differences are told again. Queueing
 * wakes the installed listener; taking only reads, so delivered events have to be removed
 * explicitly. Switch, queue and listener live in one object of the module, shared by all callers.
 */
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'
import { type SaleAttempt, toIsoTime } from './saleAttempt'

/**
 * Comparing the lines yields the three item types only; the two sale types have to be made
 * directly with `makeSaleLiveEvent`.
 */
export type SaleLiveEventType =
  'item_added' | 'item_quantity_changed' | 'item_cancelled' | 'sale_finished' | 'sale_cancelled'

export interface SaleLiveEventItem {
  item_id: string
  idproduct: string | null
  product_code: string | null
  product_name: string | null
  unit: string | null
  quantity: number
  previous_quantity: number | null
  unit_price: number
  total_item: number
  registered_at: string | null
  entry_method: string | null
  cancellation_user: string | null
}

/** What the Portal hears of a sale while it happens. */
export interface SaleLiveEvent {
  idsaleliveevent: string
  sale_attempt_id: string
  sale_started_at: string | null
  event_type: SaleLiveEventType
  /**
   * The lifetime counts from here. For added and cancelled lines it is the line's own time where
   * it has one, so a late report may already be expired.
   */
  created: string
  iduser: string | null
  item: SaleLiveEventItem | null
  sale_total: number | null
  document_number: number | null
}

export interface SaleLiveEventDetails {
  item?: SaleLiveEventItem | null
  iduser?: string | null
  created?: Date | string | null
  saleTotal?: number | null
  documentNumber?: string | number | null
}

/** How the lines stood when they were last looked at. */
export interface SaleLinesPicture {
  lines: Map<string, { quantity: number; cancelled: boolean }>
  /**
   * Removed lines are missing from `lines`, yet stay in the removed list; without their ids here
   * each comparison would tell their cancellation again.
   */
  seenCancelled: Set<string>
}

const QUEUE_LIMIT = 1000
const LIFETIME_MS = 10 * 60 * 1000

/** One feed for the terminal, in memory only: it may lose events, and must never hold up a sale. */
const feed: { isEnabled: boolean; events: SaleLiveEvent[]; wakeSender: (() => void) | null } = {
  isEnabled: false,
  events: [],
  wakeSender: null,
}

export function setSaleLiveEventsEnabled(enabled: boolean): void {
  feed.isEnabled = enabled === true
  if (!feed.isEnabled) feed.events = []
}

export function isSaleLiveEventsEnabled(): boolean {
  return feed.isEnabled
}

/** Installs the one callback that wakes the sender; gives its remover. */
export function setSaleLiveEventsListener(callback: () => void): () => void {
  feed.wakeSender = callback
  return () => {
    // A remover that is called late must not unhook a listener installed after its own.
    if (feed.wakeSender === callback) feed.wakeSender = null
  }
}

/** Adds events while the feed is on; the oldest make room. Never fails. */
export function queueSaleLiveEvents(events: readonly SaleLiveEvent[]): void {
  if (!feed.isEnabled || events.length === 0) return
  feed.events = [...feed.events, ...events].slice(-QUEUE_LIMIT)
  try {
    // The events are already queued, so if the listener throws they simply wait for the next take.
    feed.wakeSender?.()
  } catch (error) {
    console.error('Falha ao acordar o envio dos eventos da venda:', error)
  }
}

/** The oldest events that have not expired. They stay in the queue until they are removed. */
export function takeSaleLiveEvents(limit: number, now: Date = trustedNow()): SaleLiveEvent[] {
  const oldest = now.getTime() - LIFETIME_MS
  // Expired events are dropped for good, whatever the limit. One of exactly ten minutes stays; one
  // whose time can't be parsed goes, as NaN fails the comparison.
  feed.events = feed.events.filter(event => Date.parse(event.created) >= oldest)
  return feed.events.slice(0, limit)
}

export function removeSaleLiveEvents(events: readonly SaleLiveEvent[]): void {
  const sent = new Set(events.map(event => event.idsaleliveevent))
  feed.events = feed.events.filter(event => !sent.has(event.idsaleliveevent))
}

export function makeSaleLiveEvent(
  eventType: SaleLiveEventType,
  attempt: SaleAttempt,
  { item = null, iduser = null, created = null, saleTotal = null, documentNumber = null }: SaleLiveEventDetails = {},
): SaleLiveEvent {
  // The document number "12" becomes 12, while null, an empty text, 0 or anything that is no
  // number becomes null. A missing time falls back to the corrected clock.
  return {
    idsaleliveevent: crypto.randomUUID(),
    sale_attempt_id: attempt.id,
    sale_started_at: toIsoTime(attempt.startedAt),
    event_type: eventType,
    created: toIsoTime(created) ?? trustedNow().toISOString(),
    iduser,
    item,
    sale_total: saleTotal === null ? null : toMoney(saleTotal),
    document_number: Number(documentNumber) || null,
  }
}

export function snapshotSaleLines(
  productList: readonly SaleProduct[],
  removedProductList: readonly SaleProduct[],
): SaleLinesPicture {
  const cancelled = productList.filter(line => line.cancelled)
  return {
    lines: new Map(
      productList.map(line => [
        line.internal_uuid,
        { quantity: parseNumber(line.quantity) ?? 0, cancelled: Boolean(line.cancelled) },
      ]),
    ),
    seenCancelled: new Set([...cancelled, ...removedProductList].map(line => line.internal_uuid)),
  }
}

/** What happened to the lines since the picture was taken, and the new picture. */
export function diffSaleLiveEvents(
  picture: SaleLinesPicture,
  change: {
    productList: readonly SaleProduct[]
    removedProductList: readonly SaleProduct[]
    attempt: SaleAttempt
    iduser: string | null
    now: Date
  },
): { events: SaleLiveEvent[]; picture: SaleLinesPicture } {
  const { productList, removedProductList, attempt, iduser, now } = change
  // Summed once from the new list, so all events of one change bear the same total, the one after
  // the whole change.
  const saleTotal = productList
    .filter(line => !line.cancelled)
    .reduce((sum, line) => sum + (parseNumber(line.price) ?? 0) * (parseNumber(line.quantity) ?? 0), 0)

  const tell = (type: SaleLiveEventType, line: SaleProduct, at?: string | null, previousQuantity?: number) =>
    makeSaleLiveEvent(type, attempt, {
      item: describeLine(type, line, previousQuantity ?? null),
      iduser,
      created: at || now,
      saleTotal,
    })
  const tellCancelled = (line: SaleProduct) =>
    picture.seenCancelled.has(line.internal_uuid) ? [] : [tell('item_cancelled', line, line.cancelled_at)]

  const events = productList.flatMap(line => {
    const known = picture.lines.get(line.internal_uuid)
    // A line that is first seen already cancelled gives a cancellation without an addition before
    // it, unless it was seen as cancelled earlier.
    if (line.cancelled) return known?.cancelled ? [] : tellCancelled(line)
    if (!known) return [tell('item_added', line, line.registered_at)]
    const hasChanged = known.quantity !== (parseNumber(line.quantity) ?? 0)
    return hasChanged ? [tell('item_quantity_changed', line, null, known.quantity)] : []
  })
  return {
    events: [...events, ...removedProductList.flatMap(tellCancelled)],
    picture: snapshotSaleLines(productList, removedProductList),
  }
}

const toMoney = (value: unknown) => roundDecimals(parseNumber(value), 2)

/**
 * The line's total is rounded from the unrounded price: 3 × 0.333 gives 1.00, though the unit
 * price reads 0.33. A cancelled line keeps its quantity and total here, while the sale's total
 * leaves it out.
 */
function describeLine(type: SaleLiveEventType, line: SaleProduct, previousQuantity: number | null): SaleLiveEventItem {
  const quantity = parseNumber(line.quantity) ?? 0
  return {
    item_id: line.internal_uuid,
    idproduct: line.idproduct ?? null,
    product_code: line.product_code ?? null,
    product_name: line.product_name ?? null,
    unit: line.product_unit ?? line.unit ?? null,
    quantity,
    previous_quantity: previousQuantity,
    unit_price: toMoney(line.price),
    total_item: toMoney((parseNumber(line.price) ?? 0) * quantity),
    registered_at: toIsoTime(line.registered_at),
    entry_method: line.entry_method ?? null,
    cancellation_user: type === 'item_cancelled' ? (line.cancelled_by ?? null) : null,
  }
}
