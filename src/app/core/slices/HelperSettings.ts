import type { SliceAction } from '@/core/defineSlice'
import { getSettingsInForce } from '@/helper/Function/settings/getSettingsInForce'
import { DEFAULT_SETTINGS, type HelperSettings as Settings } from '@/type/HelperSettings'

/**
 * The settings as they were chosen: what the disk, the Portal and the settings scene keep. Changed only through
 * `saveSettings`, which merges the sections before it dispatches.
 */
export function HelperChosenSettings(state: Settings = DEFAULT_SETTINGS, action: SliceAction): Settings {
  switch (action.type) {
    case 'HELPER_SETTINGS':
      return { ...state, ...action.data }
    case 'CLEAR_HELPER_SETTINGS':
      return { ...(action.data as Settings) }
    default:
      return state
  }
}

/** The settings in force, for everybody else: a box whose feature is off does not count. */
export function HelperSettings(state: Settings = DEFAULT_SETTINGS, action: SliceAction): Settings {
  const chosen = HelperChosenSettings(state, action)
  return chosen === state ? state : getSettingsInForce(chosen)
}
