import { SCAN_INTER_KEY_MS } from '@/core/keyboard/scanDetector'

const DISMISSAL_MS = 3 * SCAN_INTER_KEY_MS

/** Lets Esc or the space bar end the screen saver only when pressed alone: a scanner may type either. */
export function createDismissalGuard(dismiss: () => void) {
  let lastKeyAt = Number.NEGATIVE_INFINITY
  let pending: ReturnType<typeof setTimeout> | undefined
  const cancel = () => {
    clearTimeout(pending)
    pending = undefined
  }
  const hear = ({ key, repeat, timeStamp }: Pick<KeyboardEvent, 'key' | 'repeat' | 'timeStamp'>) => {
    if (repeat) return
    const isAlone = pending === undefined && timeStamp - lastKeyAt >= SCAN_INTER_KEY_MS
    lastKeyAt = timeStamp
    cancel()
    if (isAlone && (key === 'Escape' || key === ' ')) pending = setTimeout(dismiss, DISMISSAL_MS)
  }
  return { hear, cancel }
}
