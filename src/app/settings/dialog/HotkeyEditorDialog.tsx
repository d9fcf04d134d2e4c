/*
 * Shows the actions by group with their keys, and binds the next key pressed to the action that is
 * active in the store. A click on a row sets activeHotkey there; the capture hook sees it and
 * passes each key to bindHotkey, which writes to the working copy and clears activeHotkey on
 * success. The outcome of the last key is kept locally and worded as a notice above the rows.
 * Changes go to the working copy as they are made, so "Confirmar" merely closes.
 */
import { useEffect, useState } from 'react'
import { captureNextKey } from '@/core/keyboard/keyRoad'
import { Alert } from '@/core/kit/Alert'
import { Button } from '@/core/kit/Button'
import { Icon } from '@/core/kit/Icon'
import { Modal } from '@/core/kit/Modal'
import { useAppDispatch, useAppState } from '@/core/store'
import { getHotkeyLabel } from '@/sale/input/hotkeyLabels'
import { updateSettingsScene, withAllSections } from '@/settings/workingCopy'
import type { KeyAction } from '@/type/keyActions'
import { HotkeyRow } from './HotkeyRow'
import { bindHotkey, describeKeyOutcome, type KeyOutcome, listHotkeyGroups, setHotkey } from './hotkeyEditing'

export function HotkeyEditorDialog() {
  const dispatch = useAppDispatch()
  // The labels depend on much of the state; while the editor is closed nothing is listened to.
  const state = useAppState(state => (state.SceneSettings.showHotkeys ? state : null))
  const [clickedTitle, setClickedTitle] = useState<string | null>(null)
  // Outlives a closing, since the component stays mounted and just returns null; that is why close
  // has to clear it.
  const [outcome, setOutcome] = useState<KeyOutcome | null>(null)
  const activeHotkey = state?.SceneSettings.activeHotkey ?? null
  // Stands before the early return because hooks must run in the same order at every render. With
  // the editor closed, activeHotkey is null here and no key is captured.
  useKeyCapture(activeHotkey, setOutcome)
  if (!state) return null

  const groups = listHotkeyGroups(state)
  // While an action waits for its key, its own group is shown, whatever entry is clicked in the
  // menu. Otherwise the clicked title decides, and the first group serves when nothing was clicked
  // or the clicked group has gone. With no groups at all this is undefined, hence the optional
  // accesses below.
  const group =
    groups.find(({ title, actions }) => (activeHotkey ? actions.includes(activeHotkey) : title === clickedTitle)) ??
    groups[0]
  const notice = outcome && describeKeyOutcome(outcome, state)
  // The rows need complete settings to judge missing features and hidden actions, and the working
  // copy may lack sections.
  const settings = withAllSections(state.SceneSettings.values)
  const close = () => {
    setOutcome(null)
    dispatch(updateSettingsScene({ showHotkeys: false, activeHotkey: null }))
  }
  // The notice speaks of an earlier key, so it goes too. setHotkey also clears activeHotkey, which
  // means that removing any key ends a pending wait.
  const remove = (action: KeyAction) => {
    setOutcome(null)
    dispatch(setHotkey(action, null))
  }
  return (
    <Modal
      show
      size="xl"
      title="Teclas de atalho"
      className="HotkeyEditorDialog"
      footer={<Button text="Confirmar" icon="check" onClick={close} />}
    >
      <nav>
        {groups.map(({ title, icon }) => (
          <button
            key={title}
            type="button"
            className="menu-entry"
            aria-current={title === group?.title}
            onClick={() => setClickedTitle(title)}
          >
            <Icon name={icon} />
            <span>{title}</span>
          </button>
        ))}
      </nav>
      <section key={group?.title}>
        <h3>{group?.title}</h3>
        <p className="is-hint">
          Clique na linha para trocar a tecla. O X remove a tecla da ação (ela fica sem tecla). O ícone à direita mostra
          ou oculta a ação no rodapé da tela de venda — mesmo oculta, a tecla continua funcionando.
        </p>
        {notice && (
          <Alert color={outcome.isRefused ? 'danger' : 'warning'}>
            <span>{notice}</span>
          </Alert>
        )}
        <div className="hotkey-rows">
          <div className="HotkeyRow head">
            <span>Ação</span>
            <span>Tecla</span>
            <span />
            <span>Rodapé</span>
          </div>
          {group?.actions.map(action => (
            <HotkeyRow
              key={action}
              {...{ action, settings }}
              label={getHotkeyLabel(action, state)}
              isActive={action === activeHotkey}
              onRemove={() => remove(action)}
            />
          ))}
        </div>
      </section>
    </Modal>
  )
}

/** Takes every key until one is bound to the action. */
function useKeyCapture(action: KeyAction | null, onOutcome: (outcome: KeyOutcome) => void): void {
  const dispatch = useAppDispatch()
  useEffect(() => {
    if (!action) return
    // One capture serves one key, so it is requested again until a key is bound. Code 229, for
    // example, gives a null outcome: the notice stays as it is and the wait goes on. A refused key
    // shows its notice and the wait goes on as well; an accepted one shows any conflict and ends
    // it.
    const take = (event: KeyboardEvent) => {
      const outcome = dispatch(bindHotkey(action, event.keyCode))
      if (outcome) onOutcome(outcome)
      if (!outcome || outcome.isRefused) captureNextKey(take)
    }
    // What captureNextKey returns becomes the cleanup of the effect. onOutcome is a dependency, so
    // the caller must pass a stable function, as a state setter is; a new one at each render would
    // restart the capture each time.
    return captureNextKey(take)
  }, [dispatch, action, onOutcome])
}
