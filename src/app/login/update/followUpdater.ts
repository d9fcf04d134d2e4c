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
 * Turns the notifications of the shell's updater into the notice, until the answered function is called. It opens once by
 * itself, and again whenever the operator has asked.
 */
export function followUpdater(changeNotice: ChangeNotice): AppThunk<() => void> {
  return (dispatch, getState) => {
    const endCheck = (text: string, type: 'success' | 'danger') => {
      dispatch(HelperUpdaterWindows.updateReducer({ updateButtonDisabled: false }))
      if (!getState().HelperUpdaterWindows.silent) showFastMessage(text, type)
    }
    const told = new Set<string>()
    const open = (notice: UpdateNotice, step: string) => {
      if (!told.has(step) || getState().HelperUpdaterWindows.updateButtonDisabled) changeNotice(() => notice)
      told.add(step)
    }
    const listeners = [
      onShellMessage('update_available', () =>
        open({ text: 'Nova atualização encontrada.', percent: null, isReady: false }, 'available'),
      ),
      onShellMessage('update_downloaded', ({ version }) => {
        const text = `Download finalizado com sucesso.\nVersão: ${version}`
        open({ text, percent: null, isReady: true }, 'downloaded')
      }),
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
