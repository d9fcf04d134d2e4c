import { isAxiosError } from 'axios'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { getHttpStatus } from '@/sync/client/getHttpStatus'

const NO_PORTAL = 'Não foi possível falar com o Portal. Verifique a conexão com a internet e tente novamente.'

/** The presale is gone, or another device wrote to it since it was read. */
export function isPreSaleConflict(error: unknown): boolean {
  const status = getHttpStatus(error)
  return status === 404 || status === 501
}

/** No answer, or that of a server in trouble: a refusal is an answer. */
export function isPortalOutOfReach(error: unknown): boolean {
  const status = getHttpStatus(error)
  return status ? status >= 500 && status !== 501 : isAxiosError(error)
}

/** A newer call took the place of this one. */
export function isAborted(error: unknown): boolean {
  return getErrorMessage(error) === 'aborted'
}

/** For the operator, as markup. */
export function describePreSaleFailure(error: unknown): string {
  return isAxiosError(error) && !error.response ? NO_PORTAL : escapeHtml(describePortalFailure(error))
}

export function reportPreSaleFailure(what: string, error: unknown, category = 'presale-sync'): void {
  reportCaughtError('medium', category, `${what}: ${getErrorMessage(error)}`, error)
}

/** Reports a failure, and tells the operator in passing. */
export function noticePreSaleFailure(what: string, error: unknown, category?: string): void {
  reportPreSaleFailure(what, error, category)
  showFastMessage(describePreSaleFailure(error), 'danger')
}

/** Reports a failure, and tells the operator in a dialog. */
export function showPreSaleFailure(what: string, error: unknown, title = 'Houve uma falha'): AppThunk {
  return dispatch => {
    reportPreSaleFailure(what, error)
    dispatch(dialogShow({ title, text: describePreSaleFailure(error) }))
  }
}
