/*
 * Drives the scheduler with fake timers and a scripted list of outcomes. Each send notes the faked
 * time, and the gaps between sends are compared in seconds; the first gap runs from the start.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SendOutcome } from '@/sync/upload/synchronizeSuspiciousAction'
import { createSendScheduler } from './createSendScheduler'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * In the first sequence the fourth failure would wait 10 × 2³ = 80 seconds, and the limit makes it
 * 60.
 */
const SEQUENCES: { name: string; outcomes: SendOutcome[]; secondsBetween: number[] }[] = [
  {
    name: 'a failing sender tries ever later, up to a minute',
    outcomes: ['error', 'error', 'error', 'error', 'error', 'sent'],
    secondsBetween: [3, 10, 20, 40, 60, 60],
  },
  {
    name: 'a success forgets the failures',
    outcomes: ['error', 'more', 'error', 'empty'],
    secondsBetween: [3, 10, 3, 10],
  },
  { name: 'a busy sender looks again in five seconds', outcomes: ['busy', 'sent'], secondsBetween: [3, 5] },
]
for (const { name, outcomes, secondsBetween } of SEQUENCES) {
  test(name, async () => {
    const sentAt: number[] = []
    const queue = [...outcomes]
    const { schedule, dispose } = createSendScheduler({
      send: async () => {
        sentAt.push(Date.now())
        return queue.shift() ?? 'empty'
      },
      delayMs: 3_000,
      busyRetryMs: 5_000,
      errorRetryMs: 10_000,
      errorRetryMaxMs: 60_000,
    })
    const start = Date.now()
    schedule()
    // The second wake-up must not lead to a second send.
    schedule()
    // Ten minutes leave room for a surplus send to show up as an extra gap.
    await vi.advanceTimersByTimeAsync(600_000)
    expect(sentAt.map((time, index) => (time - (sentAt[index - 1] ?? start)) / 1_000)).toEqual(secondsBetween)
    dispose()
    schedule()
    expect(vi.getTimerCount()).toBe(0)
  })
}
