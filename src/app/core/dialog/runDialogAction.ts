import { showFastMessage } from '@/core/notice/showFastMessage'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'

/** Runs a button's action; when the work that it started fails, the operator reads why and support learns of it. */
export function runDialogAction(action?: () => unknown) {
  // The local database has promises of its own kind.
  Promise.resolve(action?.()).catch(error => {
    const message = (error instanceof Error && error.message) || 'Não foi possível concluir a ação.'
    reportCaughtError('high', 'dialog-action', message, error)
    showFastMessage(escapeHtml(message), 'error', 5000)
  })
}
