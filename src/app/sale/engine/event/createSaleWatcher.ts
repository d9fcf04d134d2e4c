/*
 * Compares the sale's lines with a remembered picture whenever it is given the store state, and
 * queues the differences as live events. The returned closure remembers the last sale seen,
 * whether events are on, and a picture tied to one attempt id. A call settles the on/off switch
 * first, leaves early if no watched field changed, and otherwise diffs and replaces the picture.
 * An attempt already under way starts from a picture of its present lines and reports nothing for
 * them; a new one starts from an empty picture.
 */
import type { AppState } from '@/core/store'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { getSaleAttempt, toIsoTime } from '@/sale/state/saleAttempt'
import {
  diffSaleLiveEvents,
  queueSaleLiveEvents,
  type SaleLinesPicture,
  setSaleLiveEventsEnabled,
  snapshotSaleLines,
} from '@/sale/state/saleLiveEvents'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE } from '@/type/sale'

/**
 * Compared by identity, so a list counts as changed only when the store holds a new array.
 */
const WATCHED = ['operation', 'productList', 'removedProductList', 'saleAttemptId', 'saleStartedAt'] as const

/** Turns the changes of the sale's lines into live events, while the store wants them. Never fails. */
export function createSaleWatcher(): (state: AppState) => void {
  let seen: SceneSaleState | null = null
  let isEnabled = false
  let pictured: { attemptId: string; picture: SaleLinesPicture } | null = null
  /** Its lines were there before the watch began: they are looked at, not reported. */
  let attemptUnderWay = getSaleAttempt()?.id ?? null

  return ({ SceneSale: sale, HelperSettings: { general, synchronization } }) => {
    try {
      const wasEnabled = isEnabled
      isEnabled = general.enableLiveSaleEvents && synchronization.active
      // A switch either way drops the picture and marks the attempt last seen as under way. If two
      // lines were added while events were off, switching on pictures both silently and only later
      // changes are diffed.
      if (isEnabled !== wasEnabled) {
        setSaleLiveEventsEnabled(isEnabled)
        pictured = null
        if (seen) attemptUnderWay = seen.saleAttemptId
      } else if (WATCHED.every(field => sale[field] === seen?.[field])) {
        return
      }
      // Set before the checks below, so it stays current while events are off, and a state whose
      // diff threw is not tried again until a watched field changes.
      seen = sale

      const { operation, saleAttemptId, productList, removedProductList } = sale
      const startedAt = toIsoTime(sale.saleStartedAt)
      if (!isEnabled || operation !== OPERATION_SALE || !saleAttemptId || !startedAt) {
        pictured = null
        return
      }
      if (pictured?.attemptId !== saleAttemptId) {
        const isUnderWay = saleAttemptId === attemptUnderWay
        const picture = isUnderWay ? snapshotSaleLines(productList, removedProductList) : snapshotSaleLines([], [])
        pictured = { attemptId: saleAttemptId, picture }
        if (isUnderWay) return
      }
      const { events, picture } = diffSaleLiveEvents(pictured.picture, {
        productList,
        removedProductList,
        attempt: { id: saleAttemptId, startedAt },
        iduser: getLoggedUser()?.iduser ?? null,
        now: trustedNow(),
      })
      // Moved on before queueing, so a failing queue does not make the same differences come up
      // again.
      pictured = { attemptId: saleAttemptId, picture }
      queueSaleLiveEvents(events)
    } catch (error) {
      // The feed is best effort: it must never stop a sale.
      console.error('Falha ao acompanhar a venda para os eventos ao vivo:', error)
    }
  }
}
