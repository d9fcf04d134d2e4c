export function getWindowHeight(): number {
  return window.innerHeight || window.screen.height || document.body.clientHeight
}

export function getWindowWidth(): number {
  return window.innerWidth || window.screen.width || document.body.clientWidth
}

export function isVerticalScreen(): boolean {
  return getWindowHeight() > getWindowWidth()
}

export type ScreenBreakpoint = 'xs' | 'sm' | 'md' | 'lg' | 'xl'

export function getScreenBreakpoint(): ScreenBreakpoint {
  const width = window.innerWidth
  if (width < 576) return 'xs'
  if (width < 768) return 'sm'
  if (width < 992) return 'md'
  return width < 1200 ? 'lg' : 'xl'
}

/** The name of the scene on screen: "Sale", "Splash", "Report", … */
export function getCurrentRoute(): string {
  const lastPart = globalThis.location?.href.split('/').at(-1) ?? ''
  return lastPart.replace(/[?#].*$/, '')
}

export function isSaleScene(): boolean {
  return getCurrentRoute() === 'Sale'
}

/**
 * Without animations lists jump to their place, and notices and pictures appear at once; only a spinner goes on
 * turning.
 */
export function removeAnimations(areRemoved: boolean): void {
  document.documentElement.toggleAttribute('data-still', areRemoved)
}

/** How to scroll with the browser's own `scrollTo` and `scrollIntoView`. */
export function getScrollBehavior(): ScrollBehavior {
  return document.documentElement.hasAttribute('data-still') ? 'instant' : 'smooth'
}

const SCROLL_STEP_MS = 20
const runningScrolls = new WeakMap<Element, ReturnType<typeof setInterval>>()

/** Scrolls an element smoothly to the position; false when there is no such element. */
export function animateScrollTop(elementOrId: Element | string, target: number, durationMs = 500): boolean {
  const element = typeof elementOrId === 'string' ? document.getElementById(elementOrId) : elementOrId
  if (!element) return false
  clearInterval(runningScrolls.get(element))
  if (getScrollBehavior() === 'instant') {
    element.scrollTop = target
    return true
  }

  const start = element.scrollTop
  const change = target - start
  let elapsed = 0
  const timer = setInterval(() => {
    elapsed += SCROLL_STEP_MS
    const t = elapsed / (durationMs / 2)
    if (elapsed >= durationMs) {
      element.scrollTop = target
      clearInterval(timer)
    } else {
      element.scrollTop = start + (t < 1 ? (change / 2) * t ** 2 : (-change / 2) * ((t - 1) * (t - 3) - 1))
    }
  }, SCROLL_STEP_MS)
  runningScrolls.set(element, timer)
  return true
}
