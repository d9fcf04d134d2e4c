/*
 * Shows a small card about an update on top of the application. The thunk followUpdater delivers
 * notices through setNotice, and their text, percentage and readiness decide what is drawn. Either
 * button closes the card; "Reiniciar agora" then also asks the shell to install, and an error
 * thrown by that request opens a dialog with a second chance.
 */
import { useEffect, useState, useSyncExternalStore } from 'react'
import { appHistory } from '@/core/history'
import { Button } from '@/core/kit/Button'
import { sendToShell } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import { HelperUpdaterWindows } from '@/core/slices/HelperUpdaterWindows'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { followUpdater, type UpdateNotice } from '@/login/update/followUpdater'
import { isForGuests } from '@/type/saleModels'
import './login.css'

/** Follows the download of a new version, and lets the staff choose when to install it: no guest restarts his checkout. */
export function UpdaterNotice() {
  const dispatch = useAppDispatch()
  const isSilent = useAppState(state => state.HelperUpdaterWindows.silent)
  const [notice, setNotice] = useState<UpdateNotice | null>(null)
  // What the dispatched thunk returns becomes the effect's cleanup, so followUpdater must answer
  // with a function that stops the following, or with nothing.
  useEffect(() => dispatch(followUpdater(setNotice)), [dispatch])

  const isStation = useAppState(state => isForGuests(state.HelperSettings.general))
  // React calls listen detached from appHistory, and calls the getter to see whether the location
  // changed.
  const route = useSyncExternalStore(appHistory.listen, () => appHistory.location)
  // Hides the notice without dropping it: when a guest station leaves the sale, the card appears.
  // The test has to stay below the hooks, which must run in each render.
  if (!notice || isSilent || (isStation && route === '/Sale')) return null
  const close = () => {
    dispatch(HelperUpdaterWindows.updateReducer({ updateButtonDisabled: false }))
    setNotice(null)
  }
  // Closes first, so a failure dialog doesn't share the screen with the card.
  const install = () => {
    close()
    dispatch(installUpdate())
  }
  // A percentage of 0 still draws an empty bar; only null means there is none.
  return (
    <aside className="UpdaterNotice card" role="status">
      <p>{notice.text}</p>
      {notice.percent !== null && <progress max={100} value={notice.percent} />}
      {notice.isReady && (
        <div className="actions">
          <Button color="success" text="Reiniciar agora" onClick={install} />
          <Button color="warning" text="Reiniciar depois" onClick={close} />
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
      console.error('Falha ao pedir a instalação da atualização:', error)
      // The dialog text carries markup, hence the escaping of the error message.
      dispatch(
        dialogShow({
          title: 'Houve uma falha',
          text: `Desculpe, não foi possível efetuar o backup dos dados.<br/>Erro: ${escapeHtml(getErrorMessage(error))}.`,
          buttons: [
            { text: 'Voltar', icon: 'undo', hotkey: 'escape' },
            {
              text: 'Atualizar mesmo assim',
              color: 'success',
              icon: 'check',
              // Sends the same request once more, if the staff choose to go on.
              onClick: () => sendToShell('restart_and_install'),
            },
          ],
        }),
      )
    }
  }
}
