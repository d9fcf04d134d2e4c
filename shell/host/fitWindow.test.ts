/*
 * Passes saved window rectangles and the screens present now to `fitWindow` and compares left,
 * top, width and height, in that order.
 */
import { expect, test } from 'vitest'
import { fitWindow } from './fitWindow'

const COUNTER = { left: 0, top: 0, width: 1366, height: 728 }
const SECOND = { left: 1366, top: 0, width: 1024, height: 768 }
/**
 * Below the minimum of 800 by 600 both ways, so the screen's size has to win over the minimum.
 */
const SMALL = { left: 0, top: 0, width: 640, height: 480 }

/**
 * On the second screen, 2200 + 900 would pass the right edge at 1366 + 1024 = 2390, so left
 * becomes 2390 - 900 = 1490, and top goes from 300 to 768 - 700 = 68.
 */
const CASES = [
  {
    name: 'one that is higher than the screen is cut to it',
    saved: { left: 0, top: 0, width: 1000, height: 800 },
    areas: [COUNTER],
    place: [0, 0, 1000, 728],
  },
  {
    name: 'a window opens where it was closed',
    saved: { left: 100, top: 50, width: 900, height: 650 },
    areas: [COUNTER],
    place: [100, 50, 900, 650],
  },
  {
    name: 'a small one grows to 800 by 600',
    saved: { left: 0, top: 0, width: 300, height: 200 },
    areas: [COUNTER],
    place: [0, 0, 800, 600],
  },
  {
    name: 'a screen smaller than that takes all of the window',
    saved: { left: 5, top: 5, width: 900, height: 700 },
    areas: [SMALL],
    place: [0, 0, 640, 480],
  },
  {
    name: 'a window on the second screen stays there, whole',
    saved: { left: 2200, top: 300, width: 900, height: 700 },
    areas: [COUNTER, SECOND],
    place: [1490, 68, 900, 700],
  },
  {
    name: 'a window of a screen that is gone comes to the nearest one',
    saved: { left: 4000, top: 100, width: 900, height: 650 },
    areas: [COUNTER, SECOND],
    place: [1490, 100, 900, 650],
  },
]
for (const { name, saved, areas, place } of CASES) {
  test(name, () => {
    const { left, top, width, height } = fitWindow(saved, areas)
    expect([left, top, width, height]).toEqual(place)
  })
}
