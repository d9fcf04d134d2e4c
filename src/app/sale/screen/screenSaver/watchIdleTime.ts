const ACTIVITY = ['keydown', 'mousedown', 'mousemove', 'pointerdown', 'touchstart', 'wheel']
const CHECK_MS = 1000

/**
 * Tells each time when nobody has touched the terminal for so long, or, without the touches, when so long has passed.
 * Answers how to stop watching.
 */
export function watchIdleTime(idleMs: number, onIdle: () => void, hearsTouches = true): () => void {
  let activeAt = Date.now()
  const noteActivity = () => {
    activeAt = Date.now()
  }
  const timer = window.setInterval(() => {
    const idle = Date.now() - activeAt
    // Below 0 the clock was set back.
    if (idle < 0 || idle >= idleMs) noteActivity()
    if (idle >= idleMs) onIdle()
  }, CHECK_MS)
  for (const type of hearsTouches ? ACTIVITY : [])
    window.addEventListener(type, noteActivity, { capture: true, passive: true })
  return () => {
    window.clearInterval(timer)
    for (const type of ACTIVITY) window.removeEventListener(type, noteActivity, { capture: true })
  }
}
