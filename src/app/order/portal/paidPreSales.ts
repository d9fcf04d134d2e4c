import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { server } from '@/sync/client/PortalClient'
import type { PreSale } from '@/type/SceneSale'

/** Remembers which document paid a presale, so that nobody charges it again while the Portal does not know. */
export async function markPreSaleConsumedOffline(preSale: PreSale, iddocument: string): Promise<void> {
  await db.presale.put({
    identificator: '',
    cachedAt: Date.now(),
    ...preSale,
    reconcileStatus: 1,
    consumedByDocument: iddocument,
  })
}

/** Takes a paid presale off the Portal's list; what fails is settled by the next reconciliation. */
export async function deletePreSale({ idpresale, presaletype }: PreSale): Promise<void> {
  try {
    const answer = await server.post('/presale/delete', { idpresale, presaletype })
    // True: an equal request is still on its way, and how it ends is not known.
    if (answer !== true) await db.presale.delete(idpresale)
  } catch (error) {
    reportCaughtError('medium', 'presale-delete', getErrorMessage(error), error)
  }
}
