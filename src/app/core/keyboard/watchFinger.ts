/**
 * A touch counts for what its finger was aimed at.
 *
 * The second half of a double touch does nothing where the first one has changed what lies there, and what opens by itself
 * takes no touch in its first moment.
 */

/** From one touch to the next, where the second is not aimed anew. */
const DOUBLE_TOUCH_MS = 300
const SAME_PLACE_PX = 30
const CONTROLS = 'button, a, input, select, textarea, label, li, tr, [role], [data-skbtn]'

interface Aim {
  x: number
  y: number
  time: number
  control: Element | null
  label: string
  /** What could be touched elsewhere at that moment. */
  others: ReadonlySet<Element>
}

/** The letters on a control, without its digits: an amount that it shows changes with each touch. */
function readLabel(control: Element | null): string {
  const label = control?.getAttribute('aria-label') ?? control?.getAttribute('title') ?? ''
  return `${label}${control?.textContent ?? ''}`.replace(/[^\p{L}]/gu, '').toLowerCase()
}

const findControl = (hit: Element | null) => hit?.closest(CONTROLS) ?? hit

/**
 * The page may draw another thing into the same element, or the same thing anew. A like button that lay elsewhere before,
 * such as the next line's bin, is another one.
 */
function isStillThere({ x, y, control, label, others }: Aim): boolean {
  const current = findControl(document.elementFromPoint(x, y))
  const currentLabel = readLabel(current)
  if (current === control) return currentLabel.includes(label) || label.includes(currentLabel)
  const isNew = current !== null && !others.has(current)
  return isNew && currentLabel === label && current.className === control?.className
}

/**
 * Takes the effect from touches that were aimed at something else. `isUnread` says that what is in front has only just
 * opened by itself. Answers how to stop.
 */
export function watchFinger(isUnread: (touchedAt: number) => boolean): () => void {
  let last: Aim | null = null
  /** The touches without effect: in a busy window the click of one comes after the press of the next. */
  const blindPointers = new Set<number>()

  /** By the time of the touch itself: a window that was busy hears of it late. */
  function aim({ clientX: x, clientY: y, target, timeStamp: time }: PointerEvent): boolean {
    const isDouble =
      last !== null && time - last.time < DOUBLE_TOUCH_MS && Math.hypot(x - last.x, y - last.y) < SAME_PLACE_PX
    if (last && isDouble && !isStillThere(last)) {
      // A third one is as blind as the second.
      last.time = time
      return false
    }
    const control = findControl(target instanceof Element ? target : null)
    const others = new Set(document.querySelectorAll(CONTROLS))
    // A touch on nothing changes nothing: the next one there is the first.
    last = control && others.has(control) ? { x, y, time, control, label: readLabel(control), others } : null
    return !isUnread(time)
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
