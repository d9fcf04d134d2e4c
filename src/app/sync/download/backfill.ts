import type { AppThunk } from '@/core'
import { resetSynchronizationMarkers, type SynchronizationMarkerKey, saveSettings } from '@/helper/Function'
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
