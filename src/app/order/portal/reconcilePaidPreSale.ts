import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getUpdateStamp } from '@/order/rules/preSaleBill'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { PreSaleRecord } from '@/type/database'
import { endInTurn } from './endInTurn'
import { forgetCachedPreSale, getCachedPreSale } from './preSaleCache'
import { ONE_SHORT_ATTEMPT } from './preSaleCalls'

/** Has the Portal end a presale that was paid here: by its stamp it finds what was ordered since. Throws when it does not. */
export function reconcilePaidPreSale({ idpresale }: PreSaleRecord): Promise<void> {
  return endInTurn(idpresale, async () => {
    const paid = await getCachedPreSale(idpresale)
    if (!paid) return
    const { identificator, presaletype, consumedByDocument: iddocument } = paid
    const outcome = await reconcile({ idpresale, presaletype, lastUpdate: getUpdateStamp(paid), iddocument })
    await registerSuspiciousAction('presale-offline-payment', { idpresale, identificator, iddocument, outcome })
    await forgetCachedPreSale(idpresale)
  })
}

async function reconcile(request: object): Promise<string> {
  try {
    const answer = await server.post<{ outcome?: string }>('/presale/reconcile', { ...request }, ONE_SHORT_ATTEMPT)
    return requireAnswer(answer).data.outcome || 'closed'
  } catch (error) {
    // Ended, perhaps by a first try whose answer was lost.
    if (getHttpStatus(error) === 404) return 'not-found'
    throw error
  }
}
