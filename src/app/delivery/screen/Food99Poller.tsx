/*
 * Runs the 99Food background work while the integration is active and renders nothing. An interval
 * retries pending document informs and then renews the document claim, while a separate loop
 * resolves stuck orders. Both use one integration instance, and the effect's cleanup stops both.
 */
import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { renewDocumentClaim } from '@/delivery/food99/documentClaim'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { retryPendingDocumentInforms } from '@/delivery/food99/informFood99Document'
import { resolveStuckFood99Orders } from '@/delivery/food99/resolveFood99Order'
import { repeatAfter } from './repeatAfter'

const TICK_MS = 60_000
const STUCK_ORDERS_PAUSE_MS = 600_000

/** Sends what waits for the Portal, keeps the open sale's claim, and looks after stuck orders. New ones come from there. */
export function Food99Poller() {
  const dispatch = useAppDispatch()
  const isActive = useAppState(state => state.HelperSettings.food99.active)

  useEffect(() => {
    if (!isActive) return undefined
    const food99 = dispatch(createFood99Instance())
    const onFailure = (error: unknown) => food99.logSynchronizationFailure(error)
    const tick = async () => {
      // Each step catches its own failure, so a failed inform is logged and the claim is still
      // renewed in the same tick.
      await retryPendingDocumentInforms(food99).catch(onFailure)
      await renewDocumentClaim(food99).catch(onFailure)
    }
    // The interval first fires after a full minute, so one tick is started by hand.
    void tick()
    const timer = setInterval(tick, TICK_MS)
    const stopLooking = repeatAfter(STUCK_ORDERS_PAUSE_MS, () => resolveStuckFood99Orders(food99), onFailure)
    return () => {
      clearInterval(timer)
      stopLooking()
    }
  }, [dispatch, isActive])

  return null
}
