import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { askOpenQuestions } from '@/delivery/food99/askOpenQuestions'
import { renewDocumentClaim } from '@/delivery/food99/documentClaim'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { retryPendingDocumentInforms } from '@/delivery/food99/informDocumentId'
import { resolveStuckOrders } from '@/delivery/food99/resolveOrderState'
import { repeatAfter } from './repeatAfter'
import { useFood99 } from './useIntegration'
import { useOpenQuestions } from './useOpenQuestions'

const TICK_MS = 60_000
const STUCK_ORDERS_PAUSE_MS = 600_000

/** Sends the reports that wait, keeps the open sale's claim, and looks after stuck orders. New ones come from the Portal. */
export function Food99Poller() {
  const dispatch = useAppDispatch()
  const isActive = useAppState(state => state.HelperSettings.food99.active)

  useOpenQuestions(useFood99(), askOpenQuestions)

  useEffect(() => {
    if (!isActive) return undefined
    const food99 = dispatch(createFood99Instance())
    const onFailure = (error: unknown) => food99.logSynchronizationFailure(error)
    const tick = async () => {
      await retryPendingDocumentInforms(food99).catch(onFailure)
      await renewDocumentClaim(food99).catch(onFailure)
      await askOpenQuestions(food99)
    }
    void tick()
    const timer = setInterval(tick, TICK_MS)
    const stopLooking = repeatAfter(STUCK_ORDERS_PAUSE_MS, () => resolveStuckOrders(food99), onFailure)
    return () => {
      clearInterval(timer)
      stopLooking()
    }
  }, [dispatch, isActive])

  return null
}
