/**
 * The one road of whatever opens unasked: a full drawer, a printer that is off, an order. It waits here until the counter
 * has been free for two seconds; while somebody is served, a hint stands at the foot of the screen.
 */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { describeDialog, dialogRemove, dialogShow } from '@/core/slices/dialogQueue'
import { HelperNotices, type Notice, type WaitingNotice } from '@/core/slices/HelperNotices'
import type { AppState, AppThunk } from '@/core/store'
import { isTillUnlocked } from '@/helper/Function/loggedUser'
import { isSaleScene } from '@/helper/Function/screen'
import { isForGuests } from '@/type/saleModels'
import { isCounterFree } from './isCounterFree'

const HINT_MS = 10_000

const listNotices = ({ HelperNotices: { notices } }: AppState) => notices
const setWaiting = (notices: readonly WaitingNotice[]) => HelperNotices.updateReducer({ notices })

/** Tells something once. */
export function showNotice(notice: Notice): AppThunk {
  return (dispatch, getState) => {
    const notices = listNotices(getState())
    const others = notices.filter(({ dialogId }) => dialogId !== notice.dialogId)
    dispatch(setWaiting([...others, join(notice, null, notices)]))
  }
}

/** Says all that `source` has open now. What is missing from it leaves, from the screen as well; answers what is new. */
export function setNotices(source: string, open: readonly Notice[]): AppThunk<WaitingNotice[]> {
  return (dispatch, getState) => {
    const notices = listNotices(getState())
    const joined = open.map(notice => join(notice, source, notices))
    const isOpen = (id: string) => joined.some(({ dialogId }) => dialogId === id)
    dispatch(setWaiting([...notices.filter(notice => notice.source !== source), ...joined]))
    for (const notice of notices) {
      if (notice.source === source && notice.isTold && !isOpen(notice.dialogId)) dispatch(dialogRemove(notice.dialogId))
    }
    return joined.filter(({ dialogId }) => !notices.some(notice => notice.dialogId === dialogId))
  }
}

/** What is known already keeps its state. */
function join(notice: Notice, source: string | null, notices: readonly WaitingNotice[]): WaitingNotice {
  const known = notices.find(({ dialogId }) => dialogId === notice.dialogId)
  const state = known ? { isTold: known.isTold, hint: known.hint } : { isTold: false }
  return { ...notice, ...describeDialog(notice), ...state, source }
}

/** The answer to a question got no reply. */
export function askAgain(dialogId: string): AppThunk {
  return (dispatch, getState) => dispatch(setWaiting(mark(listNotices(getState()), dialogId, { isTold: false })))
}

const mark = (notices: readonly WaitingNotice[], id: string, changes: Partial<WaitingNotice>) =>
  notices.map(notice => (notice.dialogId === id ? { ...notice, ...changes } : notice))

/** Opens what comes first, unless the counter is needed. */
export function openNextNotice(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const waiting = listNotices(getState()).filter(
      ({ isTold, isForAnybody }) => !isTold && (isForAnybody || isTillUnlocked()),
    )
    const next = waiting.find(({ isUrgent }) => isUrgent) ?? waiting[0]
    if (!next || !isCounterFree(getState())) return
    const isTrue = !next.stillHolds || (await next.stillHolds())
    if (isTrue && !isCounterFree(getState())) return
    const notices = listNotices(getState())
    const isNext = ({ dialogId }: Notice) => dialogId === next.dialogId
    dispatch(
      setWaiting(
        next.source ? mark(notices, next.dialogId, { isTold: true }) : notices.filter(notice => !isNext(notice)),
      ),
    )
    if (isTrue) dispatch(dialogShow({ ...next, isUnasked: true }))
  }
}

/** Says in short what has to wait, each once. */
export function giveHints(): AppThunk {
  return (dispatch, getState) => {
    const notices = listNotices(getState())
    const hinted = notices.filter(({ hint, isTold }) => hint && !isTold)
    if (hinted.length === 0 || (isSaleScene() && isForGuests(getState().HelperSettings.general))) return
    dispatch(setWaiting(notices.map(notice => (hinted.includes(notice) ? { ...notice, hint: undefined } : notice))))
    for (const { dialogId, hint = '' } of hinted) showFastMessage(hint, 'warning', HINT_MS, dialogId)
  }
}
