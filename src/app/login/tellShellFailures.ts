import { FAILED_UPDATE_KEY, WIPE_FAILURE_KEY } from '@shell/channels'
import { startRecord } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'

/** What went wrong before there was a window to say it in. */
export function tellShellFailures(): AppThunk {
  return dispatch => {
    dispatch(tellWipeFailure())
    dispatch(tellFailedUpdate())
    const { configurationFailure } = startRecord
    if (!configurationFailure) return
    const text = `${escapeHtml(configurationFailure)}<br><br>Depois de corrigir o arquivo, feche o PDV e abra-o de novo.`
    dispatch(dialogShow({ title: 'Configuração incompleta', text }))
  }
}

/** The shell wipes the data between two runs. Whoever asked for it must not take a half-wiped computer for a clean one. */
function tellWipeFailure(): AppThunk {
  return dispatch => {
    const failure = storage.getItem(WIPE_FAILURE_KEY)
    if (failure === null) return
    reportError('high', 'terminal-storage', `Falha ao apagar todos os dados: ${failure}`)
    dispatch(
      showNote(
        WIPE_FAILURE_KEY,
        'Houve uma falha',
        `Nem todos os dados deste computador foram apagados. Acione o suporte.<br><br>${escapeHtml(failure)}`,
      ),
    )
  }
}

function tellFailedUpdate(): AppThunk {
  return dispatch => {
    const version = storage.getItem(FAILED_UPDATE_KEY)
    if (version === null) return
    // A later try may have succeeded before anybody read of the failure.
    if (version.localeCompare(startRecord.version, 'pt-BR', { numeric: true }) <= 0) {
      storage.removeItem(FAILED_UPDATE_KEY)
      return
    }
    reportError('medium', 'terminal-update', `A versão ${version} não foi instalada.`)
    dispatch(
      showNote(
        FAILED_UPDATE_KEY,
        'A atualização falhou',
        `A versão ${escapeHtml(version)} não foi instalada, e o PDV continua na ${startRecord.version}. Se a falha se repetir, chame o suporte.`,
      ),
    )
  }
}

/** Kept until somebody has read it: the page may be loaded anew while the terminal starts. */
const showNote = (key: string, title: string, text: string): AppThunk =>
  dialogShow({
    title,
    text,
    buttons: [{ text: 'Ok', color: 'success', icon: 'check', hotkey: 'enter', onClick: () => storage.removeItem(key) }],
  })
