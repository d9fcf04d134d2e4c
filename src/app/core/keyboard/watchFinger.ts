/**
 * A touch counts for what its finger was aimed at.
 *
 * The second half of a double touch does nothing where the first one has changed what lies there.
 */

/** From one touch to the next, where the second is a mistake: whoever aims anew takes longer. */
const DOUBLE_TOUCH_MS = 150
const SAME_PLACE_PX = 30
const CONTROLS = 'button, a, input, select, textarea, label, li, tr, [role=button], [role=option], [data-skbtn]'

interface Aim {
  x: number
  y: number
  time: number
  control: Element
  label: string
}

/** The letters on a control, without its digits: an amount that it shows changes with each touch. */
function readLabel(control: Element): string {
  const label = control.getAttribute('aria-label') ?? control.getAttribute('title') ?? ''
  return `${label}${control.textContent ?? ''}`.replace(/[^\p{L}]/gu, '').toLowerCase()
}

/** The page may also draw another thing into the same element. */
function isStillThere({ x, y, control, label }: Aim): boolean {
  const current = document.elementFromPoint(x, y)?.closest(CONTROLS)
  const currentLabel = readLabel(control)
  return current === control && (currentLabel.includes(label) || label.includes(currentLabel))
}

/** Takes the effect from touches that were aimed at something else. Answers how to stop. */
export function watchFinger(): () => void {
  let last: Aim | null = null
  /** The touches without effect: in a busy window the click of one comes after the press of the next. */
  const blindPointers = new Set<number>()

  /** By the time of the touch itself: a window that was busy hears of it late. */
  function aim({ clientX: x, clientY: y, target, timeStamp: time }: PointerEvent): boolean {
    const isDouble =
      last !== null && time - last.time < DOUBLE_TOUCH_MS && Math.hypot(x - last.x, y - last.y) < SAME_PLACE_PX
    if (last && isDouble && !isStillThere(last)) return false
    const control = target instanceof Element ? target.closest(CONTROLS) : null
    // A touch on nothing, or on the veil, changes nothing: the next one there is the first.
    last = control && { x, y, time, control, label: readLabel(control) }
    return true
  }

  function press(event: PointerEvent) {
    if (!event.isPrimary) return
    // A mouse has the same identity at each press.
    blindPointers.delete(event.pointerId)
    if (aim(event)) return
    blindPointers.add(event.pointerId)
    event.stopPropagation()
  }

  function click(event: MouseEvent) {
    if (!(event instanceof PointerEvent && blindPointers.has(event.pointerId))) return
    event.preventDefault()
    // The sale's gate listens at the window, too.
    event.stopImmediatePropagation()
  }

  window.addEventListener('pointerdown', press, { capture: true })
  window.addEventListener('click', click, { capture: true })
  return () => {
    window.removeEventListener('pointerdown', press, { capture: true })
    window.removeEventListener('click', click, { capture: true })
  }
}
