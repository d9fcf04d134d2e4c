import type { AppState } from '@/core'
import type { KeyAction } from '@/type/keyActions'

/** The key actions that the present status offers, in the groups of the action bar. */
export function getAvailableActionGroups(_state: AppState): KeyAction[][] {
  throw new Error('getAvailableActionGroups is not built yet')
}

/** Whether the action was offered when the groups were last computed. */
export function isHotkeyAvailable(_action: KeyAction): boolean {
  throw new Error('isHotkeyAvailable is not built yet')
}
