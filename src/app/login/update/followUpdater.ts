import { showFastMessage } from '@/core/notice/showFastMessage'
import { onShellMessage } from '@/core/shell'
import { HelperUpdaterWindows } from '@/core/slices/HelperUpdaterWindows'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'

export interface UpdateNotice {
  text: string
  percent: number | null
  /** The new version waits to be installed. */
  isReady: boolean
}

type ChangeNotice = (change: (current: UpdateNotice | null) => UpdateNotice | null) => void

const UPDATE_FAILURE = 'Houve uma falha na atualização. Tente novamente mais tarde.'

/** Turns the notifications of the shell's updater into the notice, which opens once, until the answered function is called. */
export function followUpdater(changeNotice: ChangeNotice): AppThunk<() => void> {
  return (dispatch, getState) => {
    const endCheck = (text: string, type: 'success' | 'danger') => {
      dispatch(HelperUpdaterWindows.updateReducer({ updateButtonDisabled: false }))
      if (!getState().HelperUpdaterWindows.silent) showFastMessage(text, type)
    }
    const stopAvailable = onShellMessage('update_available', () => {
      stopAvailable()
      changeNotice(() => ({ text: 'Nova atualização encontrada.', percent: null, isReady: false }))
    })
    const stopDownloaded = onShellMessage('update_downloaded', ({ version }) => {
      stopDownloaded()
      const text = `Download finalizado com sucesso.\nVersão: ${version}`
      changeNotice(() => ({ text, percent: null, isReady: true }))
    })
    const listeners = [
      stopAvailable,
      stopDownloaded,
      onShellMessage('download_progress', ({ totalFormated, percentProgress }) => {
        const text = `Baixando nova atualização. (${totalFormated}MB)`
        const percent = Math.min(100, Number(percentProgress) || 0)
        changeNotice(current => current && { ...current, text, percent })
      }),
      onShellMessage('update_not_available', () => endCheck('O Quenvar PDV já está atualizado!', 'success')),
      onShellMessage('update_error', ({ message }) => {
        // Nothing is being downloaded any more; a version that is ready stays on offer.
        changeNotice(current => (current?.isReady ? current : null))
        endCheck(message ? escapeHtml(message) : UPDATE_FAILURE, 'danger')
      }),
    ]
    return () => {
      for (const stopListening of listeners) stopListening()
    }
  }
}
