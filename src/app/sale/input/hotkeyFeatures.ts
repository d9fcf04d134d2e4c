import type { AppState } from '@/core'
import type { KeyAction } from '@/type/keyActions'

/** The name of the switched-off feature that the action needs, or null. */
export function getHotkeyMissingFeature(
  _action: KeyAction,
  _settings: AppState['HelperSettings'] | null | undefined,
): string | null {
  throw new Error('getHotkeyMissingFeature is not built yet')
}
