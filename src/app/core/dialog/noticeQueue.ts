/**
 * The one road of whatever opens unasked: a full drawer, a printer that is off, an order. It waits here until the counter
 * has been free for two seconds (`useNotices`).
 */

import { dialogRemove } from '@/core/slices/dialogQueue'
import { HelperNotices, type Notice } from '@/core/slices/HelperNotices'
import type { AppThunk } from '@/core/store'

/** Tells something once. */
export const showNotice = (notice: Notice): AppThunk<unknown> => setNotices(notice.dialogId, [notice])

/** Says all that `source` has open now. What is missing from it leaves, from the screen as well; answers whether any is new. */
export function setNotices(source: string, open: readonly Notice[]): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { notices } = getState().HelperNotices
    const known = new Map(notices.flatMap(notice => (notice.source === source ? [[notice.dialogId, notice]] : [])))
    const others = notices.filter(notice => notice.source !== source)
    const named = open.map(notice => ({ ...notice, source, isTold: known.get(notice.dialogId)?.isTold ?? false }))
    dispatch(HelperNotices.updateReducer({ notices: [...others, ...named] }))
    const isNews = open.some(({ dialogId }) => !known.has(dialogId))
    for (const { dialogId } of open) known.delete(dialogId)
    for (const dialogId of known.keys()) dispatch(dialogRemove(dialogId))
    return isNews
  }
}

/** Where its source names it again, it is told again. */
export function forgetNotice(dialogId: string): AppThunk {
  return (dispatch, getState) => {
    const notices = getState().HelperNotices.notices.filter(notice => notice.dialogId !== dialogId)
    dispatch(HelperNotices.updateReducer({ notices }))
  }
}

/** Somebody serves the next customer over what he has not asked for: that waits again, behind the others. False where nothing does. */
export function putNoticeBack(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const [front] = getState().HelperDialog.dialogs
    if (!front?.isUnasked) return false
    // The dialog still has all that its notice said.
    const notice = { source: front.dialogId, ...front, isTold: false }
    const others = getState().HelperNotices.notices.filter(({ dialogId }) => dialogId !== front.dialogId)
    dispatch(HelperNotices.updateReducer({ notices: [...others, notice] }))
    dispatch(dialogRemove(front.dialogId))
    return true
  }
}
