import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { reconcilePaidPreSale } from '@/order/portal/reconcilePaidPreSale'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import type { SynchronizationStep } from '@/sync/runStep'
import type { PreSaleRecord } from '@/type/database'
import { batchSize } from './takeOldest'

const PAID_OFFLINE = 1

/** The presales refused in this run: each is reported once, and asked for again only after the others. */
const refused = new Set<string>()

export function presaleStep(): SynchronizationStep {
  return {
    busyFlag: 'synchronizingPreSale',
    log: {
      start: 'Iniciando reconciliação de pré-vendas cobradas offline',
      end: 'Finalizada reconciliação de pré-vendas cobradas offline',
      failure: 'Erro ao reconciliar pré-vendas',
    },
    work: full => reconcileOfflinePresales(full),
  }
}

/** Ends at the Portal the presales that their sales could not end: it was out of reach. Throws while it still is. */
export function reconcileOfflinePresales(full = false): AppThunk<Promise<void>> {
  return async () => {
    const presales = await db.presale.where('reconcileStatus').equals(PAID_OFFLINE).sortBy('idpresale')
    const isRefused = ({ idpresale }: PreSaleRecord) => Number(refused.has(idpresale))
    const refusedLast = presales.sort((a, b) => isRefused(a) - isRefused(b))
    for (const paid of refusedLast.slice(0, batchSize(full))) {
      try {
        await reconcilePaidPreSale(paid)
      } catch (error) {
        // Without an answer all wait for the next pass.
        if (!getHttpStatus(error)) throw error
        const { idpresale, identificator } = paid
        const text = `Pré-venda ${identificator} cobrada offline recusada pelo Portal: ${getErrorMessage(error)}`
        if (!refused.has(idpresale)) reportError('medium', 'presale-sync', text)
        refused.add(idpresale)
      }
    }
  }
}
