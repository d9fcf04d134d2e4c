/*
 * Moves `Date` a day back while `performance` advances one second: only the latter may decide when
 * the next call is due.
 */
import { expect, test, vi } from 'vitest'
import { oncePer } from './oncePer'

test('it is due again after its time, also when the clock was set back a day', () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const isDue = oncePer(1_000)
  expect([isDue(), isDue()]).toEqual([true, false])
  vi.setSystemTime(Date.now() - 86_400_000)
  vi.advanceTimersByTime(1_000)
  expect(isDue()).toBe(true)
  vi.useRealTimers()
})
