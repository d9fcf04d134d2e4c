import { type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react'

/** From here on a finger swipes: there the browser, too, ends a touch of its own buttons. */
const SWIPE_PX = 15

type Press = MouseEvent<HTMLElement>

interface PressUnderWay {
  x: number
  y: number
  /** It was a long click, or something scrolled under it: the browser's click means nothing any more. */
  isSpent: boolean
  end: () => void
}

/** A press that stays is a long click after the delay, unless the finger swipes or the element is scrolled. */
export function useLongClick(
  onLongClick: (event: Press) => unknown,
  onClick: ((event: Press) => unknown) | undefined,
  delay = 500,
) {
  const press = useRef<PressUnderWay | null>(null)
  const end = () => press.current?.end()
  const forget = () => {
    end()
    press.current = null
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: an element that goes ends its press
  useEffect(() => end, [])
  // The browser may click once more, on whatever the long click has opened under the finger.
  const [endTouch] = useState(() => (touch: TouchEvent) => {
    if (!press.current?.isSpent) return
    if (touch.cancelable) touch.preventDefault()
    forget()
  })

  const start = (event: PointerEvent<HTMLElement>) => {
    forget()
    if (!event.isPrimary || event.button !== 0) return
    const element = event.currentTarget
    const spend = () => {
      current.isSpent = true
      current.end()
    }
    const spendByScroll = ({ target }: Event) => {
      if (target instanceof Node && target.contains(element)) spend()
    }
    const timer = window.setTimeout(() => {
      spend()
      onLongClick(event)
    }, delay)
    window.addEventListener('scroll', spendByScroll, true)
    // The long click may take the element off the page, where React hears nothing of it any more.
    element.addEventListener('touchend', endTouch, { once: true })
    const current: PressUnderWay = {
      x: event.clientX,
      y: event.clientY,
      isSpent: false,
      end: () => {
        window.clearTimeout(timer)
        window.removeEventListener('scroll', spendByScroll, true)
      },
    }
    press.current = current
  }

  return {
    onPointerDown: start,
    onPointerMove: ({ clientX, clientY }: PointerEvent) => {
      if (press.current && Math.hypot(clientX - press.current.x, clientY - press.current.y) >= SWIPE_PX) end()
    },
    onPointerUp: end,
    onPointerCancel: forget,
    onPointerLeave: end,
    onClick: (event: Press) => {
      if (!press.current?.isSpent) onClick?.(event)
    },
  }
}
