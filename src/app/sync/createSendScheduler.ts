/*
 * Keeps at most one timer for a sender and picks the next delay from the outcome of the last run.
 * schedule() sets the timer, run() sends and may call schedule() again; after "sent" or "empty" it
 * rests until woken.
 */
import { getErrorMessage } from '@/helper/Function/errors'
import type { SendOutcome } from '@/sync/upload/synchronizeSuspiciousAction'

export interface SendSchedulerOptions {
  send: () => Promise<SendOutcome>
  canSend?: () => boolean
  delayMs: number
  busyRetryMs: number
  errorRetryMs: number
  errorRetryMaxMs: number
}

export interface SendScheduler {
  /** Wakes the sender; wake-ups while a run is pending become one. */
  schedule: (delay?: number) => void
  dispose: () => void
}

/** Runs a sender when it is woken, again while it has more, and ever later while it fails. */
export function createSendScheduler(options: SendSchedulerOptions): SendScheduler {
  const { send, canSend = () => true, delayMs, busyRetryMs, errorRetryMs, errorRetryMaxMs } = options
  let timer: ReturnType<typeof setTimeout> | undefined
  let isDisposed = false
  let failures = 0

  function schedule(delay = delayMs): void {
    // While a timer is set, a later call changes nothing, even with a shorter delay.
    if (isDisposed || timer !== undefined) return
    timer = setTimeout(run, delay)
  }

  async function run(): Promise<void> {
    // Cleared first, or no schedule() from here on would set a timer.
    timer = undefined
    // Nothing is planned when canSend() says no; a new wake-up is needed.
    if (isDisposed || !canSend()) return
    const outcome = await send().catch((error: unknown): SendOutcome => {
      console.warn('O envio em segundo plano falhou:', getErrorMessage(error))
      return 'error'
    })
    failures = outcome === 'error' ? failures + 1 : 0
    switch (outcome) {
      case 'error':
        // With 10 s and a limit of 60 s: 10, 20, 40, 60, 60.
        return schedule(Math.min(errorRetryMs * 2 ** (failures - 1), errorRetryMaxMs))
      case 'busy':
        return schedule(busyRetryMs)
      case 'more':
        return schedule(delayMs)
      case 'sent':
      case 'empty':
        return
    }
  }

  return {
    schedule,
    dispose: () => {
      isDisposed = true
      clearTimeout(timer)
    },
  }
}
