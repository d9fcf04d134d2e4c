import { WIPE_FAILURE_KEY } from '@shell/channels'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'

/**
 * The shell wipes the data between two runs. Whoever asked for it must not take a half-wiped computer for a clean one: the
 * notice is kept until somebody has read it.
 */
export function tellWipeFailure(): AppThunk {
  return dispatch => {
    const failure = storage.getItem(WIPE_FAILURE_KEY)
    if (failure === null) return
    reportError('high', 'terminal-storage', `Falha ao apagar todos os dados: ${failure}`)
    const text = `Nem todos os dados deste computador foram apagados. Acione o suporte.<br><br>${escapeHtml(failure)}`
    const forget = () => storage.removeItem(WIPE_FAILURE_KEY)
    const buttons = [{ text: 'Ok', color: 'success', icon: 'check', hotkey: 'enter', onClick: forget }] as const
    dispatch(dialogShow({ title: 'Houve uma falha', text, buttons: [...buttons] }))
  }
}
