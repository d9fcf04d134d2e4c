import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { synchronizeAll } from './synchronizeAll'

const VEIL_LIMIT_MS = 60_000
const FAILED = 'Não foi possível concluir a sincronização. Verifique a conexão.'

/** Asks whether to fetch only the changes or everything. */
export function confirmSynchronizeAll(): AppThunk {
  return dispatch => {
    dispatch(
      dialogShow({
        title: 'Sincronizar tudo',
        text: 'Tem certeza que deseja sincronizar todas as tabelas?',
        buttons: [
          { text: 'Apenas alterados', color: 'success', onClick: () => dispatch(synchronizeAll(false)) },
          { text: 'Sincronização completa', color: 'warning', onClick: () => dispatch(synchronizeAll(true)) },
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape' },
        ],
      }),
    )
  }
}

const shortcut = { isRunning: false }

/** A pass of the changes behind the loading veil, for at most a minute; it goes on without the veil. */
export function synchronizeFromShortcut(): AppThunk<Promise<void>> {
  return async dispatch => {
    if (shortcut.isRunning) return
    shortcut.isRunning = true
    dispatch(setLoading(true, 'Sincronizando com a nuvem...'))
    try {
      const pass = dispatch(synchronizeAll(false))
      const result = await Promise.race([pass, sleep(VEIL_LIMIT_MS)])
      if (result?.failed) showFastMessage(FAILED, 'error')
      else if (result) showFastMessage('Sincronização concluída.', 'success')
      else {
        showFastMessage('A sincronização continua em segundo plano.', 'info')
        pass.catch(error => reportFailure('Sincronização pelo atalho (fundo) falhou', error))
      }
    } catch (error) {
      reportFailure('Sincronização pelo atalho falhou', error)
      showFastMessage(FAILED, 'error')
    } finally {
      dispatch(setLoading(false))
      shortcut.isRunning = false
    }
  }
}

function reportFailure(text: string, error: unknown): void {
  reportError('low', 'terminal-synchronize', `${text}: ${getErrorMessage(error)}`)
}
