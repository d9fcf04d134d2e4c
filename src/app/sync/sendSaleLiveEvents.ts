import { isCriticalWriteInProgress } from '@/helper/Database/criticalWrite'
import { isSaleLiveEventsEnabled, removeSaleLiveEvents, takeSaleLiveEvents } from '@/sale/state/saleLiveEvents'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { SendOutcome } from '@/sync/upload/synchronizeSuspiciousAction'

const BATCH = 100
const TIMEOUT_MS = 5_000

/** One send for the whole application. */
const sender = { isSending: false }

/** Sends the oldest events of the sale on screen; best effort, never in the way of a sale. */
export async function sendSaleLiveEvents(): Promise<SendOutcome> {
  if (isCriticalWriteInProgress()) return 'busy'
  if (!isSaleLiveEventsEnabled()) return 'empty'
  if (sender.isSending) return 'busy'
  const events = takeSaleLiveEvents(BATCH)
  if (events.length === 0) return 'empty'

  sender.isSending = true
  try {
    const options = { timeout: TIMEOUT_MS, redundance: false }
    const answer = await server.post('/synchronize/saleliveevent', { saleliveevent: events }, options)
    if (answer === true) return 'busy'
    requireAnswer(answer)
    removeSaleLiveEvents(events)
    return takeSaleLiveEvents(1).length > 0 ? 'more' : 'sent'
  } catch (error) {
    // A batch that the Portal will never take must not hold up the next ones.
    if (isRefusedForGood(error)) removeSaleLiveEvents(events)
    return 'error'
  } finally {
    sender.isSending = false
  }
}

/** Refused in words, and not for the moment only; a refusal without words may come from a box on the way. */
function isRefusedForGood(error: unknown): boolean {
  const status = error instanceof Error && typeof error.cause === 'string' ? getHttpStatus(error) : null
  return status !== null && status >= 400 && status < 500 && status !== 408 && status !== 429
}
