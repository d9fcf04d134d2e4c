/*
 * Draws the advanced mode dialog: the working copy as editable JSON above a row of maintenance
 * buttons. The text lives in the store as advancedText, and typing changes only that; the settings
 * values follow when the confirm button dispatches confirmAdvancedMode. The maintenance buttons
 * come from one table, whose entries are filtered by platform and dispatched through
 * runDialogAction. Leaving with "Voltar" closes the dialog and empties the text, so unconfirmed
 * edits are dropped.
 */
import { restoreOpenCashierFromCloud } from '@/cashier/books/openCashierInCloud'
import { openCommandExecuter } from '@/core/console/openCommandExecuter'
import { runDialogAction } from '@/core/dialog/runDialogAction'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { TextField } from '@/core/kit/TextField'
import { askTechnicalUser } from '@/core/permission/askTechnicalUser'
import { showAlert } from '@/core/slices/dialogQueue'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { openDevTools } from '@/helper/Function/appWindow'
import { copyNativeLogsToDownloads } from '@/helper/Function/nativeLog'
import { isAndroid, isDesktopShell } from '@/helper/Function/platform'
import { updateSettingsScene } from '@/settings/workingCopy'
import type { ThemeColor } from '@/type/namedColors'
import { confirmAdvancedMode, openCopySettings } from './advancedMode'
import { clearMemory } from './clearMemory'
import { renewDeviceIdentity } from './renewDeviceIdentity'

interface MaintenanceAction {
  text: string
  color?: ThemeColor
  /**
   * Asked at each render; an entry without it is offered everywhere, because the filter falls back
   * to true.
   */
  isOffered?: () => boolean
  /**
   * Called at the click, not when the table is built, and must return something that can be
   * dispatched.
   */
  run: () => AppThunk<unknown>
}

/**
 * The text that the copying resolves to is itself the message shown; if the copying rejects, no
 * alert is queued and the rejection goes on to whoever dispatched this.
 */
const copyLogs = (): AppThunk<Promise<void>> => async dispatch => {
  dispatch(showAlert(await copyNativeLogsToDownloads()))
}

/**
 * The buttons appear in this order. The text doubles as the React key, so two entries must not
 * share one, and an entry without a colour is drawn as 'warning'.
 */
const MAINTENANCE: readonly MaintenanceAction[] = [
  { text: 'Limpar memória', color: 'danger', run: clearMemory },
  { text: 'Copiar de outro', run: openCopySettings },
  { text: 'Abrir DevTools', isOffered: isDesktopShell, run: () => askTechnicalUser('O DevTools', openDevTools) },
  { text: 'Download logs', isOffered: isAndroid, run: copyLogs },
  { text: 'Executar comandos', run: openCommandExecuter },
  { text: 'Restaurar caixa da nuvem', run: () => restoreOpenCashierFromCloud({ manual: true }) },
  { text: 'Gerar nova identificação', run: renewDeviceIdentity },
]

/** The working copy as JSON, and the tools of the support. */
export function AdvancedModeDialog() {
  const dispatch = useAppDispatch()
  const show = useAppState(state => state.SceneSettings.showAdvancedMode)
  const text = useAppState(state => state.SceneSettings.advancedText)
  const footer = (
    <>
      <div className="maintenance">
        {MAINTENANCE.filter(({ isOffered }) => isOffered?.() ?? true).map(({ text, color = 'warning', run }) => (
          <Button
            key={text}
            text={text}
            color={color}
            size="sm"
            onClick={() => runDialogAction(() => dispatch(run()))}
          />
        ))}
      </div>
      <Button
        text="Confirmar alterações"
        color="success"
        icon="check"
        onClick={() => dispatch(confirmAdvancedMode())}
      />
      <Button
        text="Voltar"
        icon="undo"
        onClick={() => dispatch(updateSettingsScene({ showAdvancedMode: false, advancedText: '' }))}
      />
    </>
  )
  return (
    <Modal show={show} size="lg" title="Modo avançado" className="AdvancedModeDialog" footer={footer}>
      <TextField
        aria-label="Configurações em JSON"
        rows={25}
        value={text}
        onChange={advancedText => dispatch(updateSettingsScene({ advancedText }))}
      />
    </Modal>
  )
}
