import type { AppState } from '@/core'
import type { KeyAction } from '@/type/keyActions'

/** What the action's button says in the present state; the action's own name where it is not offered. */
export function getHotkeyLabel(_action: KeyAction, _state: AppState): string {
  throw new Error('getHotkeyLabel is not built yet')
}

/** How many presales wait behind the button of a presale manager, or null. */
export function getPreSaleCounterForHotkey(_action: KeyAction, _state: AppState): number | null {
  throw new Error('getPreSaleCounterForHotkey is not built yet')
}
