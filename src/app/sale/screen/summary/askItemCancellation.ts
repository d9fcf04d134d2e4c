/*
 * Builds a thunk that leads to the caller's `cancel` or to nothing; it removes no line itself. Who
 * holds the permission sees only the dialog, and `cancel` then gets null for the user. Otherwise
 * the permission prompt comes first, and the user it yields is handed on to `cancel`.
 */
import { askPermission } from '@/core/permission/askPermission'
import { lacksPermission } from '@/core/permission/hasPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import type { UserRecord } from '@/type/database'

/** Asks before a line goes: who may, and whether it is meant. A supervisor's badge answers both. */
export function askItemCancellation(
  text: string,
  title: string,
  cancel: (user: UserRecord | null) => unknown,
): AppThunk {
  return dispatch => {
    // Only the second button carries an onClick, so "Não" never reaches `cancel`.
    const confirm = (user: UserRecord | null) =>
      dispatch(
        dialogShow({
          title: 'Cancelamento',
          text,
          buttons: [
            { text: 'Não', color: 'danger', icon: 'undo', hotkey: 'escape' },
            { text: 'Sim, cancelar', color: 'success', icon: 'check', hotkey: 'enter', onClick: () => cancel(user) },
          ],
        }),
      )
    if (!lacksPermission('can_cancel_item')) {
      confirm(null)
      return
    }
    dispatch(
      askPermission(
        'can_cancel_item',
        (user, { scanned }) => (scanned ? cancel(user) : confirm(user)),
        undefined,
        title,
      ),
    )
  }
}
