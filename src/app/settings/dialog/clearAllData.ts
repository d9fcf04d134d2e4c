import { requestShell } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { dropDatabase } from '@/helper/Database/openDatabase'
import { restartApp } from '@/helper/Function/appWindow'
import { deleteLocalFile } from '@/helper/Function/localFiles'
import { isDesktopShell } from '@/helper/Function/platform'
import { updateSettingsScene } from '@/settings/workingCopy'
import { countPendingSales } from '@/sync/countRecords'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'

/** Asks, and then makes this a terminal that was never set up. Only the computer's serial number stays. */
export function clearAllData(): AppThunk<Promise<void>> {
  return async dispatch => {
    const warnings = [
      'Isso fará com que todos os dados sejam apagados, e o dispositivo deverá ser reconfigurado.',
      await describePendingSales(),
    ]
    const paragraphs = warnings.filter(Boolean).map(warning => `<span class="letter-danger">${warning}</span>`)
    dispatch(
      dialogShow({
        title: 'Limpar memória',
        text: ['Deseja realmente limpar todos os dados do aplicativo?', ...paragraphs].join('<br><br>'),
        buttons: [
          { text: 'Confirmar', color: 'success', icon: 'trash', onClick: () => dispatch(wipeAndRestart()) },
          // Enter led here from the dialog before: pressed once more, it must not delete the terminal.
          { text: 'Cancelar', color: 'danger', icon: 'undo', hotkey: 'enter' },
        ],
      }),
    )
  }
}

async function describePendingSales(): Promise<string> {
  try {
    const count = await countPendingSales()
    if (count === 0) return ''
    return count === 1
      ? '<b>1 venda ainda não chegou ao Portal e será perdida.</b>'
      : `<b>${count} vendas ainda não chegaram ao Portal e serão perdidas.</b>`
  } catch (error) {
    // A database that cannot be read is one of the reasons to be here.
    console.error('As vendas pendentes não foram contadas:', error)
    return '<b>Não foi possível verificar se todas as vendas chegaram ao Portal.</b>'
  }
}

function wipeAndRestart(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(setLoading(true, 'Limpando memória...'))
    try {
      // The shell deletes between two runs, when no download or mirror can write anything back.
      if (isDesktopShell()) await requestShell('schedule_wipe')
      else await dispatch(wipeInPage())
      dispatch(updateSettingsScene({ showAdvancedMode: false }))
      restartApp()
    } finally {
      dispatch(setLoading(false))
    }
  }
}

function wipeInPage(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dropDatabase()
    dispatch(clearSettings())
    const serialNumber = storage.getItem('device-uuid')
    storage.clear()
    if (serialNumber) storage.setItem('device-uuid', serialNumber)
    await deleteLocalFile('settings.json')
  }
}

function clearSettings() {
  return { type: 'CLEAR_HELPER_SETTINGS', data: DEFAULT_SETTINGS }
}
