/** What may be done with a key's binding, and what follows from it. */

import { getKeyName } from '@/core/kit/getKeyName'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { StoredSettings } from '@/type/HelperSettings'
import { ALWAYS_VISIBLE_HOTKEYS, FIXED_HOTKEYS, KEYBOARD_ONLY_ACTIONS } from '@/type/hotkeyGroups'
import type { HotkeyBindings, KeyAction } from '@/type/keyActions'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'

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

/** The action's button is off the bar; its key goes on working. */
export function isHotkeyHidden(action: KeyAction, settings: StoredSettings | null | undefined): boolean {
  return !isAlwaysVisibleHotkey(action) && settings?.hotkeyHidden?.[action] === true
}

/** The other actions bound to the same key. */
export function findHotkeyConflicts(
  action: KeyAction,
  keyCode: number | string | null | undefined,
  hotkeys: HotkeyBindings = {},
): KeyAction[] {
  if (keyCode === null || keyCode === undefined) return []
  const bindings = Object.entries(hotkeys) as [KeyAction, number | string | null][]
  return bindings
    .filter(([other, code]) => other !== action && code !== null && String(code) === String(keyCode))
    .map(([other]) => other)
}

export function getNameSearchHotkey(settings: StoredSettings): number | string | null {
  return settings.hotkey?.SEARCH_PRODUCT_BY_NAME ?? null
}

/** Whether letters search no product in the product entry, only the search's own key does. */
export function isNameSearchByHotkeyOnly(settings: StoredSettings): boolean {
  const { general, hotkey } = settings
  const sharesItsKey = findHotkeyConflicts('SEARCH_PRODUCT_BY_NAME', getNameSearchHotkey(settings), hotkey ?? {})
  return (
    general?.saleModel === SALEMODEL_TRADITIONAL &&
    general.disableAutoProductNameSearch === true &&
    sharesItsKey.length === 0
  )
}

/** Tells which key searches by name, now that letters do not. */
export function showKeyWithoutFunction(): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const keyCode = getNameSearchHotkey(getState().HelperSettings)
    const hint =
      keyCode === null
        ? 'A busca de produto por nome está desativada'
        : `Aperte ${getKeyName(keyCode)} para buscar produto pelo nome`
    return dispatch(updateSaleReducer({ interactiveError: `Tecla sem função. ${hint}` }))
  }
}
