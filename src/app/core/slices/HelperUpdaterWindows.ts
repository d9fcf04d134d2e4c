/*
 * Keeps the update button's state; `checkUpdates` disables it in the desktop shell.
 */
import { defineSlice } from '@/core/defineSlice'

export const HelperUpdaterWindows = defineSlice('HELPER_UPDATERWINDOWS', { updateButtonDisabled: false, silent: false })
