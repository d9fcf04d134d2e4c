import { sendToShell } from '@/core/shell'
import { HelperUpdaterWindows } from '@/core/slices/HelperUpdaterWindows'
import type { AppThunk } from '@/core/store'
import { isDesktopShell } from '@/helper/Function/platform'

/** Looks for a new version; `manual` tells the operator the outcome, whichever it is. */
export function checkUpdates(manual = false): AppThunk<void> {
  return dispatch => {
    if (isDesktopShell()) {
      sendToShell('check_updates')
      dispatch(HelperUpdaterWindows.updateReducer({ updateButtonDisabled: true }))
    } else {
      void import('./checkAndroidUpdate').then(({ checkAndroidUpdate }) => dispatch(checkAndroidUpdate(manual)))
    }
  }
}
