import type { SliceAction } from '@/core/defineSlice'
import { DEFAULT_SETTINGS, type HelperSettings as Settings } from '@/type/HelperSettings'

/** Changed only through `saveSettings`, which merges the sections before it dispatches. */
export function HelperSettings(state: Settings = DEFAULT_SETTINGS, action: SliceAction): Settings {
  switch (action.type) {
    case 'HELPER_SETTINGS':
      return { ...state, ...action.data }
    case 'CLEAR_HELPER_SETTINGS':
      return { ...(action.data as Settings) }
    default:
      return state
  }
}
