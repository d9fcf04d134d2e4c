/*
 * Shows the settings page over a working copy that lives in the store only while the scene is
 * mounted. The scene loads the copy and clears it on the way out; the page below turns it and the
 * search text into panels. Menu and cards are drawn from that same list, so they agree on what is
 * found. Saving and leaving are thunks started from the title bar.
 */
import { useDeferredValue, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { appHistory } from '@/core/history'
import { Button } from '@/core/kit/Button'
import { Card } from '@/core/kit/Card'
import { Icon } from '@/core/kit/Icon'
import { Scene } from '@/core/scene/Scene'
import { SceneSettings } from '@/core/slices/SceneSettings'
import { useAppDispatch, useAppState } from '@/core/store'
import { getScreenBreakpoint } from '@/helper/Function/screen'
import { AdvancedModeDialog } from '@/settings/dialog/AdvancedModeDialog'
import { openAdvancedMode } from '@/settings/dialog/advancedMode'
import { CopySettingsDialog } from '@/settings/dialog/CopySettingsDialog'
import { HotkeyEditorDialog } from '@/settings/dialog/HotkeyEditorDialog'
import { ScaleTestDialog } from '@/settings/dialog/ScaleTestDialog'
import { describeSettings } from './describeSettings'
import { endPreviews } from './previews'
import { SettingsMenu } from './SettingsMenu'
import { SettingsPanelCards } from './SettingsPanelCards'
import { leaveSettingsScene, saveSettingsScene } from './saveSettingsScene'
import { usePanelContext } from './usePanelContext'
import { loadSettingsScene, updateSettingsScene } from './workingCopy'
import './settings.css'

export function SettingsScene() {
  const dispatch = useAppDispatch()
  const isLoaded = useAppState(state => state.SceneSettings.initialValues !== null)
  // The load is dispatched before the browser paints. The cleanup belongs to the same effect, so
  // each load has its matching reset.
  useLayoutEffect(() => {
    dispatch(loadSettingsScene())
    // At the change of scene, whatever leads away: the next scene takes its height from the zoom before this one is
    // unmounted.
    const stopListening = appHistory.listen(() => dispatch(endPreviews()))
    // Covers an unmount without a change of history, too. After a normal change of scene the
    // previews are ended a second time, so ending them must bear repetition. The working copy is
    // reset last.
    return () => {
      stopListening()
      dispatch(endPreviews())
      dispatch(updateSettingsScene(SceneSettings.initialState))
    }
  }, [dispatch])
  // The page is a component of its own so that its hooks first run when there are values to
  // describe.
  return isLoaded ? <SettingsPage /> : null
}

function SettingsPage() {
  const dispatch = useAppDispatch()
  const context = usePanelContext()
  const [search, setSearch] = useState('')
  // The letter is painted first, and the list follows: two hundred fields take their time.
  const searched = useDeferredValue(search)
  // While a letter is being painted, the searched text is still the old one, so the same panel
  // objects come back and the memoised cards are skipped.
  const { panels, isSearching } = useMemo(() => describeSettings(context, searched), [context, searched])
  // Shared with the menu, which looks up the panels' wrappers in it to scroll to them and to tell
  // which one is in view.
  const content = useRef<HTMLDivElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: what a search finds is read from its top
  useEffect(() => {
    // The scene scrolls, not this element. Waiting for the deferred text makes the jump go with
    // the new list instead of the old one.
    content.current?.closest('.Scene')?.scrollTo({ top: 0 })
  }, [searched])

  return (
    <Scene fluid={false} className="SettingsScene">
      <SettingsTitleBar />
      <div className="settings-columns">
        <SettingsMenu {...{ panels, search, content }} onSearch={setSearch} />
        <div ref={content} className="settings-content">
          {isSearching && panels.length === 0 && <NothingFound search={searched} />}
          {panels.map(panel => (
            <SettingsPanelCards key={panel.key} panel={panel} hasDividers={!isSearching} />
          ))}
        </div>
      </div>
      <button
        type="button"
        className="advanced-mode"
        title="Abrir modo avançado"
        onClick={() => dispatch(openAdvancedMode())}
      >
        <Icon name="tools" />
      </button>
      <AdvancedModeDialog />
      <CopySettingsDialog />
      <HotkeyEditorDialog />
      <ScaleTestDialog />
    </Scene>
  )
}

function SettingsTitleBar() {
  const dispatch = useAppDispatch()
  // Read once when the title bar mounts; a window resized later keeps its button size.
  const [size] = useState<'sm' | 'md'>(() => (getScreenBreakpoint() === 'xs' ? 'sm' : 'md'))
  return (
    <header className="settings-title">
      <h1>Ajustes do sistema</h1>
      <Button
        text="Gravar alterações"
        color="success"
        icon="save"
        size={size}
        onClick={() => dispatch(saveSettingsScene())}
      />
      <Button text="Voltar" color="danger" icon="undo" size={size} onClick={() => dispatch(leaveSettingsScene())} />
    </header>
  )
}

/**
 * Gets the deferred text, so the message names the search that the empty list belongs to.
 */
function NothingFound({ search }: { search: string }) {
  return (
    <Card className="nothing-found">
      <strong>Nenhum ajuste encontrado para "{search.trim()}".</strong>
      <p>
        Algumas opções só aparecem quando o recurso correspondente está ligado no Portal ou conforme o modelo da tela de
        vendas.
      </p>
    </Card>
  )
}
