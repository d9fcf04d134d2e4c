/*
 * Plays short key sequences to the guard on a fake clock and checks whether they dismiss the
 * saver. Each delay counts from the key before it, and 39 and 40 ms stand on either side of the
 * gap that makes a key count as alone.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { createDismissalGuard } from './createDismissalGuard'

const CASES: [name: string, keys: [key: string, afterMs: number][], ends: boolean][] = [
  ['Esc alone', [['Escape', 0]], true],
  [
    'the space bar after a while',
    [
      ['7', 0],
      [' ', 40],
    ],
    true,
  ],
  ['Enter', [['Enter', 0]], false],
  [
    'Esc twice',
    [
      ['Escape', 0],
      ['Escape', 100],
    ],
    false,
  ],
  [
    'a scan that begins with a blank',
    [
      [' ', 0],
      ['7', 5],
    ],
    false,
  ],
  [
    'a scan that ends with one',
    [
      ['7', 0],
      [' ', 39],
    ],
    false,
  ],
]
test.each(CASES)('%s', (_name, keys, ends) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const dismiss = vi.fn()
  const { hear } = createDismissalGuard(dismiss)
  for (const [key, afterMs] of keys) {
    vi.advanceTimersByTime(afterMs)
    // The fake timers move Date.now() too, so the time stamps agree with the guard's timer.
    hear({ key, repeat: false, timeStamp: Date.now() })
  }
  vi.advanceTimersByTime(120)
  expect(dismiss).toHaveBeenCalledTimes(ends ? 1 : 0)
})
