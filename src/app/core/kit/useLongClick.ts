import { type MouseEvent, type TouchEvent, useEffect, useRef } from 'react'

declare global {
  interface Window {
    /** The product grid was scrolled during this press. */
    productContainerScrolling?: boolean
  }
}

type Press = MouseEvent<HTMLElement> | TouchEvent<HTMLElement>
interface LongClickOptions {
  shouldPreventDefault?: boolean
  delay?: number
}

/** A press longer than the delay is a long click, a shorter one a click; moving or scrolling is neither. */
export function useLongClick(
  onLongClick: (event: Press) => unknown,
  onClick: ((event: Press) => unknown) | undefined,
  { shouldPreventDefault = true, delay = 500 }: LongClickOptions = {},
) {
  const press = useRef({ timer: 0, isLong: false, isTouch: false, stopListening: () => {} })

  const end = () => {
    window.clearTimeout(press.current.timer)
    press.current.stopListening()
    press.current = { timer: 0, isLong: false, isTouch: false, stopListening: () => {} }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: an element that goes ends its press
  useEffect(() => end, [])

  const start = (event: Press) => {
    end()
    window.productContainerScrolling = false
    const stopTimer = () => window.clearTimeout(press.current.timer)
    const grid = document.querySelector('.selectionGridContainer')
    const cancelByScroll = () => {
      window.productContainerScrolling = true
      stopTimer()
    }
    const element = event.currentTarget
    const suppressMouseClick = (touch: globalThis.TouchEvent) => {
      if (touch.touches.length < 2 && touch.cancelable) touch.preventDefault()
    }
    window.addEventListener('mousemove', stopTimer)
    window.addEventListener('touchmove', stopTimer)
    grid?.addEventListener('scroll', cancelByScroll)
    if (shouldPreventDefault) element.addEventListener('touchend', suppressMouseClick, { passive: false })
    press.current.stopListening = () => {
      window.removeEventListener('mousemove', stopTimer)
      window.removeEventListener('touchmove', stopTimer)
      grid?.removeEventListener('scroll', cancelByScroll)
      element.removeEventListener('touchend', suppressMouseClick)
    }
    press.current.isTouch = event.type === 'touchstart'
    press.current.timer = window.setTimeout(() => {
      press.current.isLong = true
      onLongClick(event)
    }, delay)
  }

  const release = (event: Press) => {
    const { isLong, timer } = press.current
    end()
    if (timer && !isLong && !window.productContainerScrolling) onClick?.(event)
  }

  return {
    onMouseDown: start,
    onTouchStart: start,
    onMouseUp: release,
    onTouchEnd: release,
    onTouchCancel: end,
    // What opens under a resting finger makes the browser's mouse leave. The press goes on: its end must touch nothing.
    onMouseLeave: () => press.current.isTouch || end(),
  }
}
