import { type PointerEvent, type TouchEvent, useEffect, useRef } from 'react'

/** From here on a finger swipes: there the browser, too, ends a touch of its own buttons. */
const SWIPE_PX = 15

type Press = PointerEvent<HTMLElement>
interface LongClickOptions {
  shouldPreventDefault?: boolean
  delay?: number
}

interface PressUnderWay {
  x: number
  y: number
  timer: number
  isCancelled: boolean
  stopListening: () => void
}

/**
 * A press that stays is a click, after the delay a long click. One that leaves the element is neither, nor is a finger
 * that swipes, nor a press during which the element was scrolled. A mouse may move inside the element and still clicks.
 */
export function useLongClick(
  onLongClick: (event: Press) => unknown,
  onClick: ((event: Press) => unknown) | undefined,
  { shouldPreventDefault = true, delay = 500 }: LongClickOptions = {},
) {
  const press = useRef<PressUnderWay | null>(null)

  const cancel = () => {
    if (!press.current) return
    window.clearTimeout(press.current.timer)
    press.current.stopListening()
    press.current.isCancelled = true
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: an element that goes ends its press
  useEffect(() => cancel, [])

  const start = (event: Press) => {
    cancel()
    if (!event.isPrimary || event.button !== 0) return
    const element = event.currentTarget
    const cancelByScroll = ({ target }: Event) => {
      if (target instanceof Node && target.contains(element)) cancel()
    }
    window.addEventListener('scroll', cancelByScroll, true)
    const timer = window.setTimeout(() => {
      cancel()
      onLongClick(event)
    }, delay)
    const stopListening = () => window.removeEventListener('scroll', cancelByScroll, true)
    press.current = { x: event.clientX, y: event.clientY, timer, isCancelled: false, stopListening }
  }

  const move = ({ pointerType, clientX, clientY }: Press) => {
    if (!press.current || Math.hypot(clientX - press.current.x, clientY - press.current.y) < SWIPE_PX) return
    if (pointerType === 'mouse') window.clearTimeout(press.current.timer)
    else cancel()
  }

  const release = (event: Press) => {
    const stayed = press.current && !press.current.isCancelled
    cancel()
    if (stayed) onClick?.(event)
  }

  return {
    onPointerDown: start,
    onPointerMove: move,
    onPointerUp: release,
    onPointerCancel: cancel,
    onPointerLeave: cancel,
    // The browser would click once more, on whatever opened under the finger.
    onTouchEnd: (touch: TouchEvent) => {
      if (shouldPreventDefault && touch.touches.length < 2 && touch.cancelable) touch.preventDefault()
    },
  }
}
