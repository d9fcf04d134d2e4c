import type { AppState } from '@/core'
import { ALWAYS_VISIBLE_HOTKEYS, FIXED_HOTKEYS, KEYBOARD_ONLY_ACTIONS } from '@/type/hotkeyGroups'
import type { HotkeyBindings, KeyAction } from '@/type/keyActions'

type Settings = AppState['HelperSettings']

export function isAlwaysVisibleHotkey(action: KeyAction): boolean {
  return ALWAYS_VISIBLE_HOTKEYS.includes(action)
}

/** Whether the action can have a button on the action bar. */
export function isFooterHotkey(action: KeyAction): boolean {
  return !KEYBOARD_ONLY_ACTIONS.includes(action) && !action.startsWith('MENU_')
}

export function isHotkeyRemovable(action: KeyAction): boolean {
  return !FIXED_HOTKEYS.includes(action)
}

/** The other actions bound to the same key. */
export function findHotkeyConflicts(
  action: KeyAction,
  keyCode: number | string | null | undefined,
  hotkeys: HotkeyBindings = {},
): KeyAction[] {
  if (keyCode === null || keyCode === undefined) return []
  return (Object.keys(hotkeys) as KeyAction[]).filter(
    other => other !== action && hotkeys[other] !== null && String(hotkeys[other]) === String(keyCode),
  )
}

export function isHotkeyHidden(_action: KeyAction, _settings: Settings | null | undefined): boolean {
  throw new Error('isHotkeyHidden is not built yet')
}

export function getNameSearchHotkey(_settings: Settings): number | string | null {
  throw new Error('getNameSearchHotkey is not built yet')
}

/** Whether letters search no product in the product entry, only the search's own key does. */
export function isNameSearchByHotkeyOnly(_settings: Settings): boolean {
  throw new Error('isNameSearchByHotkeyOnly is not built yet')
}
