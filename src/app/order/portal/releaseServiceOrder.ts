/*
 * Posts the release of a service order to the Portal and turns a failure into a report, a dialog
 * and the answer false. Callers therefore go by the boolean and need no catch of their own for a
 * failed call.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { ServiceOrder } from '@/type/orders'

const RELEASE_LIMIT_MS = 10_000

/** Gives a service order back, so that any checkout may charge it; false when the Portal did not take it. */
export function releaseServiceOrder({ idserviceorder, code }: ServiceOrder): AppThunk<Promise<boolean>> {
  return async dispatch => {
    try {
      // requireAnswer stands inside the try, so that whatever it throws ends in the same dialog as
      // a lost connection.
      requireAnswer(await server.post('serviceorder/release', { idserviceorder }, { timeout: RELEASE_LIMIT_MS }))
      return true
    } catch (error) {
      reportCaughtError('low', 'service-order', `Falha ao liberar a OS ${code}: ${getErrorMessage(error)}`, error)
      // The dialog takes markup, hence the escaped code here and the plain one in the report.
      const text = `Não foi possível liberar a OS nº ${escapeHtml(code)} no Portal agora.<br>Ela continua reservada para este caixa e pode ser liberada pelo Portal.`
      dispatch(dialogShow({ title: 'Atenção', text }))
      return false
    }
  }
}
