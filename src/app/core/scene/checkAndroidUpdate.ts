/*
 * Looks for a newer Android release and, when there is one, downloads its installer and opens it.
 * The operator follows along through fast messages. A failed download or opening ends in a dialog
 * that offers the release's address in the browser. Because `install` catches those errors itself,
 * they do not surface as a failed check.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { downloadAndroidInstaller, openAndroidInstaller } from '@/core/update/androidInstaller'
import { type AndroidCheck, findAndroidRelease } from '@/core/update/findAndroidRelease'
import { openExternalUrl } from '@/helper/Function/appWindow'
import { escapeHtml } from '@/helper/Function/text'

/** The operator's check outside the desktop shell; `manual` also says when there is nothing new. */
export function checkAndroidUpdate(manual = false): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      const check = await findAndroidRelease()
      // An empty result counts as a failed check and is told even when `manual` is false.
      if (!check) showFastMessage('Falha ao verificar atualização.', 'danger')
      else if (check.isNewer) await dispatch(install(check))
      else if (manual) showFastMessage('Nenhuma atualização disponível.', 'success')
    } catch (error) {
      console.error('Erro ao verificar a atualização:', error)
      showFastMessage('Não foi possível verificar a atualização. Verifique a conexão do equipamento.', 'danger')
    }
  }
}

function install(check: AndroidCheck): AppThunk<Promise<void>> {
  return async dispatch => {
    showFastMessage('Baixando atualização, aguarde...', 'info')
    try {
      // The download has to finish first, since its result is what gets opened; an error in either
      // step leads to the browser dialog.
      await openAndroidInstaller(await downloadAndroidInstaller(check.release))
    } catch (error) {
      console.error('Erro ao baixar a atualização:', error)
      dispatch(offerBrowserDownload(check))
    }
  }
}

/**
 * The dialog's text is markup, hence the escaped release version. "Mais tarde" has no handler, so
 * it opens nothing.
 */
function offerBrowserDownload({ release, runningVersion }: AndroidCheck): AppThunk {
  return dialogShow({
    title: 'Atualização disponível',
    text: `Deseja atualizar a versão do aplicativo?<br/>Versão atual: ${runningVersion}<br/>Versão disponível: ${escapeHtml(release.version)}`,
    buttons: [
      { text: 'Baixar atualização', color: 'success', hotkey: 'enter', onClick: () => openExternalUrl(release.url) },
      { text: 'Mais tarde', color: 'danger', hotkey: 'escape' },
    ],
  })
}
