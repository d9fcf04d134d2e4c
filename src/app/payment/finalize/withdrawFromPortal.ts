import type { AppThunk } from '@/core/store'
import { cancelFiscalDocument } from '@/fiscal/cancelFiscalDocument'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { getHttpStatus } from '@/sync/client/getHttpStatus'

/**
 * Has the tax office cancel a document that is given up here without a number: the Portal may have authorized it, and only
 * been too slow to say so. Never fails; support hears of what stays open.
 */
export function withdrawFromPortal(iddocument: string): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if (!getState().HelperSettings.fiscal.active) return
    try {
      await cancelFiscalDocument(iddocument)
    } catch (error) {
      if (getHttpStatus(error) === 404) return
      const text = `Documento ${iddocument} descartado no caixa; verifique se foi autorizado: ${getErrorMessage(error)}`
      writeLocalLog('finalizeSalePortal', null, text)
      reportError('high', 'portal-transmitter', text)
    }
  }
}
