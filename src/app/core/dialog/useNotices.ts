import { useEffect } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { HelperNotices } from '@/core/slices/HelperNotices'
import { type AppThunk, useAppState, useAppStore } from '@/core/store'
import { isTillUnlocked } from '@/helper/Function/loggedUser'
import { isSaleScene } from '@/helper/Function/screen'
import { isForGuests } from '@/type/saleModels'
import { isCounterFree } from './isCounterFree'

const REST_MS = 2000
const HINT_MS = 10_000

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

/** Opens what comes first, unless the counter is needed. */
export function openNextNotice(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const waiting = getState().HelperNotices.notices.filter(
      ({ isTold, isForAnybody }) => !isTold && (isForAnybody || isTillUnlocked()),
    )
    const next = waiting.find(({ isUrgent }) => isUrgent) ?? waiting[0]
    if (!next || !isCounterFree(getState())) return
    const isTrue = !next.stillHolds || (await next.stillHolds())
    if (isTrue && !isCounterFree(getState())) return
    const notices = getState().HelperNotices.notices.flatMap(notice => {
      if (notice.dialogId !== next.dialogId) return notice
      return notice.source ? { ...notice, isTold: true } : []
    })
    dispatch(HelperNotices.updateReducer({ notices }))
    if (isTrue) dispatch(dialogShow({ ...next, isUnasked: true }))
  }
}

/** Says in short what has to wait, each once. */
function giveHints(): AppThunk {
  return (dispatch, getState) => {
    const { HelperNotices: state, HelperSettings } = getState()
    const hinted = state.notices.filter(({ hint, isTold }) => hint && !isTold)
    if (hinted.length === 0 || (isSaleScene() && isForGuests(HelperSettings.general))) return
    const notices = state.notices.map(notice => (hinted.includes(notice) ? { ...notice, hint: undefined } : notice))
    dispatch(HelperNotices.updateReducer({ notices }))
    for (const { dialogId, hint = '' } of hinted) showFastMessage(hint, 'warning', HINT_MS, dialogId)
  }
}
