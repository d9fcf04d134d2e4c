import { useEffect } from 'react'
import { useAppState } from '@/core'
import { isLoggedIn } from '@/helper/Function'
import { setSaleLiveEventsListener } from '@/sale/engine'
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
    const removeListener = setSaleLiveEventsListener(() => scheduler.schedule())
    // Events may have come before anybody listened.
    scheduler.schedule()
    return () => {
      removeListener()
      scheduler.dispose()
    }
  }, [isOn])

  return null
}
