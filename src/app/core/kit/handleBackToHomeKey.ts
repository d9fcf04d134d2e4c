import { navigateTo } from '@/core/history'
import { markKeyUsed } from '@/core/keyboard/keyRoad'
import type { AppState } from '@/core/store'
import { getHotkeyActions } from '@/helper/Function/keys'
import { isEditableElement } from './isEditableElement'

/**
 * The key that leaves a secondary scene: the first press leaves the field, the second the scene.
 * Answers whether it acted.
 */
export function handleBackToHomeKey(
  event: KeyboardEvent,
  state: AppState | Pick<AppState['HelperSettings'], 'hotkey'>,
  route = '/Home',
): boolean {
  const actions = getHotkeyActions(event.keyCode, state)
  if (!actions.includes('CANCEL') && !actions.includes('BACK_TO_HOME')) return false
  markKeyUsed(event)
  if (isEditableElement(event.target)) (event.target as HTMLElement).blur()
  else navigateTo(route)
  return true
}
