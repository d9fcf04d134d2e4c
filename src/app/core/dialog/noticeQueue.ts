/**
 * The one road of whatever opens unasked: a full drawer, a printer that is off, an order. It waits here until the counter
 * has been free for two seconds (`useNotices`).
 */

import { describeDialog, dialogRemove } from '@/core/slices/dialogQueue'
import { HelperNotices, type Notice, type WaitingNotice } from '@/core/slices/HelperNotices'
import type { AppThunk } from '@/core/store'

/** Tells something once. */
export function showNotice(notice: Notice): AppThunk {
  return (dispatch, getState) => {
    const { notices } = getState().HelperNotices
    const others = notices.filter(({ dialogId }) => dialogId !== notice.dialogId)
    dispatch(HelperNotices.updateReducer({ notices: [...others, join(notice, null, notices)] }))
  }
}

/** Says all that `source` has open now. What is missing from it leaves, from the screen as well; answers what is new. */
export function setNotices(source: string, open: readonly Notice[]): AppThunk<WaitingNotice[]> {
  return (dispatch, getState) => {
    const { notices } = getState().HelperNotices
    const joined = open.map(notice => join(notice, source, notices))
    const others = notices.filter(notice => notice.source !== source)
    dispatch(HelperNotices.updateReducer({ notices: [...others, ...joined] }))
    const isIn = (list: readonly WaitingNotice[], id: string) => list.some(({ dialogId }) => dialogId === id)
    for (const { dialogId, ...notice } of notices) {
      if (notice.source === source && !isIn(joined, dialogId)) dispatch(dialogRemove(dialogId))
    }
    return joined.filter(({ dialogId }) => !isIn(notices, dialogId))
  }
}

/** The answer to a question got no reply. */
export function askAgain(dialogId: string): AppThunk {
  return (dispatch, getState) => {
    const notices = getState().HelperNotices.notices.map(notice =>
      notice.dialogId === dialogId ? { ...notice, isTold: false } : notice,
    )
    dispatch(HelperNotices.updateReducer({ notices }))
  }
}

/** What waits already has given its hint, and what its source names again may have been told. */
function join(notice: Notice, source: string | null, notices: readonly WaitingNotice[]): WaitingNotice {
  const known = notices.find(({ dialogId }) => dialogId === notice.dialogId)
  const { hint, isTold } = known ?? { hint: notice.hint, isTold: false }
  return { ...notice, ...describeDialog(notice), hint, isTold, source }
}
