import { useEffect } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { HelperNotices, type WaitingNotice } from '@/core/slices/HelperNotices'
import { type AppState, type AppThunk, useAppState, useAppStore } from '@/core/store'
import { isTillUnlocked } from '@/helper/Function/loggedUser'
import { isCounterFree, isGuestScreen } from './isCounterFree'
import { forgetNotice } from './noticeQueue'

const REST_MS = 2000
const HINT_MS = 10_000

const listWaiting = (state: AppState) => state.HelperNotices.notices.filter(({ isTold }) => !isTold)

/** Opens what waits, one after the other: each once the counter has been free, and its keys and touches still, so long. */
export function useNotices(): void {
  const { dispatch, getState, subscribe } = useAppStore()
  const isWaiting = useAppState(state => listWaiting(state).length > 0)
  useEffect(() => {
    if (!isWaiting) return
    let timer = 0
    const hinted = new Set<string>()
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
      for (const { dialogId, hint } of isGuestScreen(getState()) ? [] : listWaiting(getState())) {
        if (hint && !hinted.has(dialogId)) showFastMessage(hint, 'warning', HINT_MS, dialogId)
        hinted.add(dialogId)
      }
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

/** Opens what comes first, unless the counter is needed. */
export function openNextNotice(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const waiting = listWaiting(getState()).filter(({ isForAnybody }) => isForAnybody || isTillUnlocked())
    const next = waiting.find(({ isUrgent }) => isUrgent) ?? waiting[0]
    if (!next || !isCounterFree(getState())) return
    const { dialogId, source, stillHolds } = next
    // What can't be asked is told.
    const isTrue = !stillHolds || (await stillHolds().catch(() => true))
    const isWaiting = listWaiting(getState()).some(notice => notice.dialogId === dialogId)
    if (!isWaiting || !isCounterFree(getState())) return
    dispatch(source === dialogId ? forgetNotice(dialogId) : markAsTold(dialogId))
    if (isTrue) dispatch(dialogShow({ ...next, isUnasked: true }))
  }
}

function markAsTold(dialogId: string): AppThunk {
  return (dispatch, getState) => {
    const { notices } = getState().HelperNotices
    const mark = (notice: WaitingNotice) => (notice.dialogId === dialogId ? { ...notice, isTold: true } : notice)
    dispatch(HelperNotices.updateReducer({ notices: notices.map(mark) }))
  }
}
