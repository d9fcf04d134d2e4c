import type { AppThunk } from '@/core/store'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import {
  resetSynchronizationMarkers,
  type SynchronizationMarkerKey,
} from '@/helper/Function/settings/synchronizationMarkers'
import type { HelperSettings } from '@/type/HelperSettings'

export type BackfillFlag = Extract<keyof HelperSettings['synchronization'], `${string}BackfillDone`>

/**
 * Has a table downloaded from the beginning once, because a newer version reads fields that older downloads left out.
 * The flag is saved together with the marker it resets.
 */
export function backfillOnce(
  flags: readonly BackfillFlag[],
  marker: SynchronizationMarkerKey,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { synchronization } = getState().HelperSettings
    if (flags.every(flag => synchronization[flag] === true)) return
    const doneFlags = Object.fromEntries(flags.map(flag => [flag, true]))
    await dispatch(saveSettings({ synchronization: { ...resetSynchronizationMarkers([marker]), ...doneFlags } }))
  }
}
