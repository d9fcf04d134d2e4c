import type { AppThunk } from '@/core'
import { cancelFiscalDocument } from '@/fiscal'
import { getErrorMessage, reportError, writeLocalLog } from '@/helper/Function'
import { getHttpStatus } from '@/sync'

/**
 * Has the tax office cancel a document that is given up here without a number: the Portal may have authorized it, and only
 * been too slow to say so. Never fails; support hears of what stays open.
 */
export function withdrawFromPortal(iddocument: string): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if (!getState().HelperSettings.fiscal.active) return
    try {
      await cancelFiscalDocument(getState(), iddocument, true)
    } catch (error) {
      if (getHttpStatus(error) === 404) return
      const text = `Documento ${iddocument} descartado no caixa; verifique se foi autorizado: ${getErrorMessage(error)}`
      writeLocalLog('finalizeSalePortal', null, text)
      reportError('high', 'portal-transmitter', text)
    }
  }
}
