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

/**
 * Turns the notifications of the shell's updater into the notice, until the answered function is called. A check that
 * the operator asked for is always followed; of the others, such as the Portal's, the operator hears once.
 */
export function followUpdater(changeNotice: ChangeNotice): AppThunk<() => void> {
  return (dispatch, getState) => {
    const shown = { available: false, downloaded: false }
    const follows = (step: keyof typeof shown) => {
      const isFollowed = !shown[step] || getState().HelperUpdaterWindows.updateButtonDisabled
      shown[step] = true
      return isFollowed
    }
    const endCheck = (text: string, type: 'success' | 'danger') => {
      dispatch(HelperUpdaterWindows.updateReducer({ updateButtonDisabled: false }))
      if (!getState().HelperUpdaterWindows.silent) showFastMessage(text, type)
    }

    const listeners = [
      onShellMessage('update_available', () => {
        if (!follows('available')) return
        changeNotice(() => ({ text: 'Nova atualização encontrada.', percent: null, isReady: false }))
      }),
      onShellMessage('download_progress', ({ totalFormated, percentProgress }) => {
        const isFollowed = follows('available')
        const text = `Baixando nova atualização. (${totalFormated}MB)`
        const percent = Math.min(100, Number(percentProgress) || 0)
        changeNotice(current => (isFollowed || current ? { text, percent, isReady: false } : null))
      }),
      onShellMessage('update_downloaded', ({ version }) => {
        const isFollowed = follows('downloaded')
        const text = `Download finalizado com sucesso.\nVersão: ${version}`
        changeNotice(current => (isFollowed || current ? { text, percent: null, isReady: true } : null))
      }),
      onShellMessage('update_not_available', () => endCheck('O Quenvar PDV já está atualizado!', 'success')),
      onShellMessage('update_error', ({ message }) => {
        // The notice of a download has no button to close it, so a failure does. A version that is ready stays on
        // offer.
        changeNotice(current => (current?.isReady ? current : null))
        endCheck(message ? escapeHtml(message) : UPDATE_FAILURE, 'danger')
      }),
    ]
    return () => {
      for (const stopListening of listeners) stopListening()
    }
  }
}
