import { useEffect, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { onShellMessage, sendToShell } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import { HelperUpdaterWindows } from '@/core/slices/HelperUpdaterWindows'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { logFailure } from '@/helper/Function/report/logFailure'
import './login.css'

interface Progress {
  text: string
  percent: number | null
  isReady: boolean
}

const answerCheck = (text: string, type: 'success' | 'danger'): AppThunk => {
  return (dispatch, getState) => {
    dispatch(HelperUpdaterWindows.updateReducer({ updateButtonDisabled: false }))
    if (!getState().HelperUpdaterWindows.silent) showFastMessage(text, type)
  }
}

/** Follows the download of a new version, and lets the operator choose when to install it. */
export function UpdaterNotice() {
  const dispatch = useAppDispatch()
  const isSilent = useAppState(state => state.HelperUpdaterWindows.silent)
  const [progress, setProgress] = useState<Progress | null>(null)

  useEffect(() => {
    const listeners = [
      onShellMessage('update_available', () =>
        setProgress(current => current ?? { text: 'Nova atualização encontrada.', percent: null, isReady: false }),
      ),
      onShellMessage('download_progress', ({ totalFormated, percentProgress }) =>
        setProgress(current =>
          current?.isReady
            ? current
            : {
                text: `Baixando nova atualização. (${totalFormated}MB)`,
                percent: Math.min(100, Number(percentProgress) || 0),
                isReady: false,
              },
        ),
      ),
      onShellMessage('update_downloaded', ({ version }) =>
        setProgress({ text: `Download finalizado com sucesso.\nVersão: ${version}`, percent: null, isReady: true }),
      ),
      onShellMessage('update_not_available', () =>
        dispatch(answerCheck('O Quenvar PDV já está atualizado!', 'success')),
      ),
      onShellMessage('update_error', ({ message }) =>
        dispatch(answerCheck(message ?? 'Houve uma falha na atualização. Tente novamente mais tarde.', 'danger')),
      ),
    ]
    return () => {
      for (const stopListening of listeners) stopListening()
    }
  }, [dispatch])

  if (!progress || isSilent) return null
  const postpone = () => {
    dispatch(HelperUpdaterWindows.updateReducer({ updateButtonDisabled: false }))
    setProgress(null)
  }
  const install = () => {
    setProgress(null)
    dispatch(installUpdate())
  }
  return (
    <aside className="UpdaterNotice card" role="status">
      <p>{progress.text}</p>
      {progress.percent !== null && <progress max={100} value={progress.percent} />}
      {progress.isReady && (
        <div className="actions">
          <Button color="success" text="Reiniciar agora" onClick={install} />
          <Button color="warning" text="Reiniciar depois" onClick={postpone} />
        </div>
      )}
    </aside>
  )
}

function installUpdate(): AppThunk {
  return dispatch => {
    try {
      sendToShell('restart_and_install')
    } catch (error) {
      logFailure('Falha ao pedir a instalação da atualização:', error)
      dispatch(
        dialogShow({
          title: 'Houve uma falha',
          text: 'Desculpe, não foi possível efetuar o backup dos dados.',
          buttons: [
            { text: 'Voltar', color: 'primary', icon: 'undo', hotkey: 'escape' },
            {
              text: 'Atualizar mesmo assim',
              color: 'success',
              icon: 'check',
              onClick: () => sendToShell('restart_and_install'),
            },
          ],
        }),
      )
    }
  }
}
