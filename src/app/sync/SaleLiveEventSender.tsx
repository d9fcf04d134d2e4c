/*
 * While live sale events and synchronization are both switched on, ties the listener for those
 * events to a scheduler that sends them; switching either off takes both down.
 */
import { useEffect } from 'react'
import { useAppState } from '@/core/store'
import { isLoggedIn } from '@/helper/Function/loggedUser'
import { setSaleLiveEventsListener } from '@/sale/state/saleLiveEvents'
import { createSendScheduler } from './createSendScheduler'
import { sendSaleLiveEvents } from './sendSaleLiveEvents'

/** Sends the live events of the sale while the store wants them. */
export function SaleLiveEventSender() {
  const isOn = useAppState(
    ({ HelperSettings: { general, synchronization } }) => general.enableLiveSaleEvents && synchronization.active,
  )

  useEffect(() => {
    if (!isOn) return undefined
    const scheduler = createSendScheduler({
      send: sendSaleLiveEvents,
      canSend: isLoggedIn,
      delayMs: 500,
      busyRetryMs: 2_000,
      errorRetryMs: 3_000,
      errorRetryMaxMs: 30_000,
    })
    // The listener hands nothing over: it only asks the scheduler for a run of
    // `sendSaleLiveEvents`.
    const removeListener = setSaleLiveEventsListener(() => scheduler.schedule())
    // Events may have come before anybody listened.
    scheduler.schedule()
    // The listener goes first, so that no event can reach a scheduler already disposed of.
    return () => {
      removeListener()
      scheduler.dispose()
    }
  }, [isOn])

  return null
}
