// @vitest-environment jsdom
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { animateScrollTop, getCurrentRoute, isSaleScene, removeAnimations } from './screen'

afterEach(() => vi.useRealTimers())

// Only what follows the last slash counts, cut at the first `?` or `#`: the second address leaves
// "Report?from=Home", then "Report".
test.each([
  ['#/Sale', 'Sale'],
  ['?x=a/b#/Report?from=Home', 'Report'],
  ['#/', ''],
])('at %s the scene is "%s"', (address, scene) => {
  history.replaceState(null, '', `/${address}`)
  expect([getCurrentRoute(), isSaleScene()]).toEqual([scene, scene === 'Sale'])
})

test('a scroll slows down at both ends, and a new one takes over', () => {
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="list"></div>'
  const list = document.getElementById('list')
  expect(animateScrollTop('list', 100, 100)).toBe(true)
  const positions = Array.from({ length: 5 }, () => {
    vi.advanceTimersByTime(20)
    return Math.round(list?.scrollTop ?? 0)
  })
  // Half the duration is 50 ms. At 20 ms t is 0.4, and 50 × 0.4² = 8; at 60 ms t is 1.2, which
  // gives 68. The last step sets the target itself.
  expect(positions).toEqual([8, 32, 68, 92, 100])

  animateScrollTop('list', 500, 100)
  animateScrollTop('list', 0, 100)
  vi.runAllTimers()
  expect(list?.scrollTop).toBe(0)
  expect(animateScrollTop('nowhere', 0)).toBe(false)
})

test('without animations a list jumps to its place, and a running scroll does not take it away again', () => {
  vi.useFakeTimers()
  const list = document.createElement('div')
  animateScrollTop(list, 500, 100)
  removeAnimations(true)
  onTestFinished(() => removeAnimations(false))
  // The jump must stop the scroll to 500 first, or its timer would move the list again.
  animateScrollTop(list, 100, 100)
  expect(list.scrollTop).toBe(100)
  vi.runAllTimers()
  expect(list.scrollTop).toBe(100)
})
