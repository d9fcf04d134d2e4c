import { useEffect } from 'react'
import { useAppState, useAppStore } from '@/core/store'
import { isCounterFree } from './isCounterFree'
import { giveHints, openNextNotice } from './noticeQueue'

const REST_MS = 2000

/** Opens what waits, one after the other: each once the counter has been free, and its keys and touches still, so long. */
export function useNotices(): void {
  const { dispatch, getState, subscribe } = useAppStore()
  const isWaiting = useAppState(({ HelperNotices }) => HelperNotices.notices.some(({ isTold }) => !isTold))
  useEffect(() => {
    if (!isWaiting) return
    let timer = 0
    const rest = () => {
      window.clearTimeout(timer)
      timer = window.setTimeout(() => {
        rest()
        void dispatch(openNextNotice())
      }, REST_MS)
    }
    const look = () => {
      if (isCounterFree(getState())) return
      rest()
      dispatch(giveHints())
    }
    rest()
    look()
    const stopLooking = subscribe(look)
    const hands = new AbortController()
    const options = { capture: true, signal: hands.signal }
    window.addEventListener('keydown', rest, options)
    window.addEventListener('pointerdown', rest, options)
    return () => {
      window.clearTimeout(timer)
      stopLooking()
      hands.abort()
    }
  }, [isWaiting, dispatch, getState, subscribe])
}
