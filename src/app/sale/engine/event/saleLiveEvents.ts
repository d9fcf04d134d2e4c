/*
 * Defines the data of the live sale feed: the event, the item it may carry, the loose details it
 * can be made from, and the picture by which two looks at a sale are compared. The signatures
 * chain together: a snapshot gives a picture, a diff takes a picture with the current lists and
 * gives events plus the next picture, and the queue functions take those events.
 */
import type { SaleProduct } from '@/type/SaleProduct'
import type { SaleAttempt } from '../guard/saleAttempt'

export type SaleLiveEventType =
  'item_added' | 'item_quantity_changed' | 'item_cancelled' | 'sale_finished' | 'sale_cancelled'

/**
 * Unknown values are null and no key is optional, so whoever builds an item has to decide on each
 * field.
 */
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

/** What the Portal hears of a sale as it happens. */
export interface SaleLiveEvent {
  idsaleliveevent: string
  sale_attempt_id: string
  sale_started_at: string | null
  event_type: SaleLiveEventType
  /**
   * Text here, although SaleLiveEventDetails also accepts a Date or null.
   */
  created: string
  iduser: string | null
  item: SaleLiveEventItem | null
  sale_total: number | null
  document_number: number | null
}

/**
 * Everything is optional, so an event can be made without any details. The document number may be
 * text here but is a number or null in the event.
 */
export interface SaleLiveEventDetails {
  item?: SaleLiveEventItem | null
  iduser?: string | null
  created?: Date | string | null
  saleTotal?: number | null
  documentNumber?: string | number | null
}

/** How the lines stood when they were last looked at. */
export interface SaleLinesPicture {
  /**
   * Only quantity and cancellation are kept for each key, so a change of price alone cannot be
   * seen by comparing pictures.
   */
  lines: Map<string, { quantity: number; cancelled: boolean }>
  seenCancelled: Set<string>
}

export function setSaleLiveEventsEnabled(_enabled: boolean): void {
  throw new Error('setSaleLiveEventsEnabled is not filled in yet')
}

export function isSaleLiveEventsEnabled(): boolean {
  throw new Error('isSaleLiveEventsEnabled is not filled in yet')
}

/** Installs the one callback that wakes the sender; gives its remover. */
export function setSaleLiveEventsListener(_callback: () => void): () => void {
  throw new Error('setSaleLiveEventsListener is not filled in yet')
}

export function queueSaleLiveEvents(_events: readonly SaleLiveEvent[]): void {
  throw new Error('queueSaleLiveEvents is not filled in yet')
}

/** The oldest events that have not expired; they stay until they are removed. */
export function takeSaleLiveEvents(_limit: number, _now?: Date): SaleLiveEvent[] {
  throw new Error('takeSaleLiveEvents is not filled in yet')
}

export function removeSaleLiveEvents(_events: readonly SaleLiveEvent[]): void {
  throw new Error('removeSaleLiveEvents is not filled in yet')
}

export function makeSaleLiveEvent(
  _eventType: SaleLiveEventType,
  _attempt: SaleAttempt,
  _details: SaleLiveEventDetails = {},
): SaleLiveEvent {
  throw new Error('makeSaleLiveEvent is not filled in yet')
}

export function snapshotSaleLines(
  _productList: readonly SaleProduct[],
  _removedProductList: readonly SaleProduct[],
): SaleLinesPicture {
  throw new Error('snapshotSaleLines is not filled in yet')
}

/**
 * The caller keeps the returned picture and passes it in next time. It does not name its sale, so
 * createSaleWatcher stores the attempt id beside it.
 */
export function diffSaleLiveEvents(
  _picture: SaleLinesPicture,
  _change: {
    productList: readonly SaleProduct[]
    removedProductList: readonly SaleProduct[]
    /**
     * Needs a start time as text, which is why the watcher leaves before the diff while toIsoTime
     * gives null.
     */
    attempt: SaleAttempt
    iduser: string | null
    now: Date
  },
): { events: SaleLiveEvent[]; picture: SaleLinesPicture } {
  throw new Error('diffSaleLiveEvents is not filled in yet')
}
