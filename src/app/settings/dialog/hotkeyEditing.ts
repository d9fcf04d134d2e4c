import { getKeyName } from '@/core/kit/getKeyName'
import type { AppState, AppThunk } from '@/core/store'
import { foldKeypad } from '@/helper/Function/keys'
import { getHotkeyLabel } from '@/sale/input/hotkeyLabels'
import { findHotkeyConflicts } from '@/sale/input/hotkeyRules'
import { changeSettingsValues, updateSettingsScene } from '@/settings/workingCopy'
import { HOTKEY_GROUPS, type HotkeyGroup } from '@/type/hotkeyGroups'
import type { KeyAction } from '@/type/keyActions'

/** What came of the last key pressed in the editor. */
export interface KeyOutcome {
  isRefused: boolean
  keyCode: number
  /** The other actions that have this key. */
  conflicts: KeyAction[]
}

/** What a browser sends for an unknown key, and for a letter that is still being composed. */
const NO_KEY = [0, 229]

/** An action that is not offered on this terminal has its own name for a label. */
const hasLabel = (action: KeyAction, state: AppState) => getHotkeyLabel(action, state) !== action

/** The groups with the actions that can be edited; none is empty. */
export function listHotkeyGroups(state: AppState): HotkeyGroup[] {
  const bound = Object.keys(state.SceneSettings.values.hotkey ?? {}) as KeyAction[]
  const ungrouped = bound.filter(action => !HOTKEY_GROUPS.some(group => group.actions.includes(action)))
  return [...HOTKEY_GROUPS, { title: 'Outras', icon: 'ellipsis-h', actions: ungrouped }]
    .map(group => ({
      ...group,
      actions: group.actions.filter(action => bound.includes(action) && hasLabel(action, state)),
    }))
    .filter(group => group.actions.length > 0)
}

/** Gives the pressed key to the action, unless the search by name would have to share it. Null when it was no key. */
export function bindHotkey(action: KeyAction, pressedCode: number): AppThunk<KeyOutcome | null> {
  return (dispatch, getState) => {
    if (NO_KEY.includes(pressedCode)) return null
    // The sale takes a digit of the keypad for the one of the main row.
    const keyCode = foldKeypad(pressedCode)
    const conflicts = findHotkeyConflicts(action, keyCode, getState().SceneSettings.values.hotkey ?? {})
    const isRefused = conflicts.length > 0 && [action, ...conflicts].includes('SEARCH_PRODUCT_BY_NAME')
    if (!isRefused) dispatch(setHotkey(action, keyCode))
    return { isRefused, keyCode, conflicts }
  }
}

/** Null leaves the action without a key. */
export function setHotkey(action: KeyAction, keyCode: number | null): AppThunk {
  return dispatch => {
    dispatch(changeSettingsValues({ hotkey: { [action]: keyCode } }))
    dispatch(updateSettingsScene({ activeHotkey: null }))
  }
}

/** Plain text; null when there is nothing to tell. */
export function describeKeyOutcome({ isRefused, keyCode, conflicts }: KeyOutcome, state: AppState): string | null {
  const labels = conflicts.filter(action => hasLabel(action, state)).map(action => getHotkeyLabel(action, state))
  const names = [...new Set(labels)].join(', ')
  const key = getKeyName(keyCode)
  if (isRefused) {
    return `A tecla ${key} não foi gravada${names && `: ela já está em ${names}`}. A busca de produto por nome precisa de uma tecla só dela — dividindo a tecla, a outra ação responde primeiro e a busca nunca abre. Aperte outra tecla ou clique em Confirmar para desistir.`
  }
  return names
    ? `A tecla ${key} também está em: ${names}. Quando as duas ações valem na mesma tela, só a primeira responde.`
    : null
}
