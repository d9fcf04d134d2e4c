/**
 * A touch counts for what its finger was aimed at: the second half of a double touch does nothing where the first one has
 * changed what lies there.
 */

/** Behind such a pause the hand has looked up. */
export const REST_MS = 600
/** From one touch to the next, where the second is a mistake: whoever aims anew takes longer. */
const DOUBLE_TOUCH_MS = 150
const SAME_PLACE_PX = 30
/** In a bar only the ways back and on are gone by heart twice in the same place. */
const STEPS = '[data-action]:not(.leads-back, .leads-on)'
const CONTROLS = 'button, a, input, select, textarea, label, li, tr, [role=button], [role=option], [data-skbtn]'

interface Place {
  clientX: number
  clientY: number
}

interface Aim extends Place {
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
function isStillThere({ clientX, clientY, control, label }: Aim): boolean {
  const current = document.elementFromPoint(clientX, clientY)?.closest(CONTROLS)
  const currentLabel = readLabel(control)
  return current === control && (currentLabel.includes(label) || label.includes(currentLabel))
}

export function isSamePlace(one: Place, other: Place): boolean {
  return Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < SAME_PLACE_PX
}

/** Takes the effect from touches that were aimed at something else. Answers how to stop. */
export function watchFinger(): () => void {
  /** The last touch that had an effect. */
  let last: Aim | null = null

  /** By the time of the touch itself: a window that was busy hears of it late. */
  function judge(event: MouseEvent) {
    if (!last) return
    const limit = last.control.matches(STEPS) ? REST_MS : DOUBLE_TOUCH_MS
    if (event.timeStamp - last.time < limit && isSamePlace(event, last) && !isStillThere(last)) {
      event.preventDefault()
      // The sale's gate listens at the window, too.
      event.stopImmediatePropagation()
    }
  }

  /** A key's click has no place. */
  function note({ clientX, clientY, target, timeStamp: time, detail }: MouseEvent) {
    const control = target instanceof Element ? target.closest(CONTROLS) : null
    if (control && detail > 0) last = { clientX, clientY, time, control, label: readLabel(control) }
  }

  window.addEventListener('click', judge, { capture: true })
  document.addEventListener('click', note, { capture: true })
  return () => {
    window.removeEventListener('click', judge, { capture: true })
    document.removeEventListener('click', note, { capture: true })
  }
}
