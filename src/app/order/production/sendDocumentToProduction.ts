import { AxiosError } from 'axios'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { DocumentRecord } from '@/type/database'
import { assignProductionOrderNumber } from './assignProductionOrderNumber'
import { warnOrderNotSent } from './productionWarnings'
import { takeProductionAnswer } from './takeProductionAnswer'

/** The customer's change waits for this answer. */
const SENDING_LIMIT_MS = 8_000

export interface ProductionOptions {
  /** The operator sends it again. */
  manual?: boolean
  salePriority?: boolean
  /** Given at the end of a sale, where only a pizza that was left out is worth a warning. Empty is not the same as none. */
  pizzaProductIds?: readonly string[]
}

/** Has the Portal print a stored sale at the places that prepare its items. Never throws: the operator is told. */
export function sendDocumentToProduction(
  document: DocumentRecord,
  options: ProductionOptions = {},
): AppThunk<Promise<{ sent: boolean }>> {
  return async (dispatch, getState) => {
    const settings = getState().HelperSettings
    await assignProductionOrderNumber(document, settings)
    const sending = dispatch(send(document, options))
    // Where the Portal numbers the orders, the coupon needs its answer.
    return settings.presale.sharedAutonumber === false && !options.manual ? { sent: true } : sending
  }
}

function send(document: DocumentRecord, options: ProductionOptions): AppThunk<Promise<{ sent: boolean }>> {
  return async dispatch => {
    const { manual, salePriority = false } = options
    try {
      if (navigator.onLine === false) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK)
      const request = {
        document: { ...document, priority: salePriority },
        documentproduct: await db.documentproduct.where('iddocument').equals(document.iddocument).sortBy('sequential'),
        localdate: dateLibrary(trustedNow()).format('YYYY-MM-DD'),
        ...(manual && { manual }),
      }
      const answer = await server.post('/presale/document/print', request, { timeout: SENDING_LIMIT_MS })
      return await dispatch(takeProductionAnswer(document, requireAnswer(answer).data, options))
    } catch (error) {
      dispatch(warnOrderNotSent(document.presale_identificator ?? '', error))
      return { sent: false }
    }
  }
}
