import type { Rectangle } from './placeWindow'

const MINIMUM_SIZE = { width: 800, height: 600 }

/** Where the window belongs: as it was closed, but whole on a screen that is there now. */
export function fitWindow(window: Rectangle, workAreas: readonly Rectangle[]): Rectangle {
  const area = pickWorkArea(window, workAreas)
  const width = Math.min(Math.max(window.width, MINIMUM_SIZE.width), area.width)
  const height = Math.min(Math.max(window.height, MINIMUM_SIZE.height), area.height)
  const left = Math.min(Math.max(window.left, area.left), area.left + area.width - width)
  const top = Math.min(Math.max(window.top, area.top), area.top + area.height - height)
  return { left, top, width, height }
}

/** The screen that shows most of the window, else the nearest one. */
function pickWorkArea(window: Rectangle, workAreas: readonly Rectangle[]): Rectangle {
  const [best] = [...workAreas].sort(
    (a, b) => getOverlap(b, window) - getOverlap(a, window) || getDistance(a, window) - getDistance(b, window),
  )
  return best ?? window
}

function getOverlap(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.left + a.width, b.left + b.width) - Math.max(a.left, b.left)
  const height = Math.min(a.top + a.height, b.top + b.height) - Math.max(a.top, b.top)
  return Math.max(0, width) * Math.max(0, height)
}

function getDistance(a: Rectangle, b: Rectangle): number {
  const getCenter = (area: Rectangle) => [area.left + area.width / 2, area.top + area.height / 2] as const
  const [[ax, ay], [bx, by]] = [getCenter(a), getCenter(b)]
  return Math.hypot(ax - bx, ay - by)
}
