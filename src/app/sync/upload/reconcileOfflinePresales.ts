import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { sendKept } from '@/order/production/kitchenOrders'
import { tellKitchenOfPreSale } from '@/order/production/tellKitchenOfPreSale'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { type SynchronizationStep, startStep } from '@/sync/runStep'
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
    work: full => () => reconcilePresales(batchSize(full)),
  }
}

export function reconcileOfflinePresales(full?: boolean, done?: () => void): AppThunk<Promise<true | undefined>> {
  return startStep(presaleStep(), full, done)
}

/** Closes at the Portal the presales that were paid here while it was out of reach. */
async function reconcilePresales(limit: number): Promise<void> {
  const presales = await db.presale.where('reconcileStatus').equals(PAID_OFFLINE).sortBy('idpresale')
  const isRefused = ({ idpresale }: PreSaleRecord) => Number(refused.has(idpresale))
  const refusedLast = presales.sort((a, b) => isRefused(a) - isRefused(b))
  for (const presale of refusedLast.slice(0, limit)) await reconcilePreSale(presale)
}

/** False when the Portal refuses it; throws without an answer. */
export async function reconcilePreSale(presale: PreSaleRecord): Promise<boolean> {
  if (!(await isKitchenTold(presale))) return false
  const outcome = await closeAtPortal(presale)
  if (!outcome) return false
  const { idpresale, identificator, consumedByDocument: iddocument } = presale
  await registerSuspiciousAction('presale-offline-payment', { idpresale, identificator, iddocument, outcome })
  await db.presale.delete(idpresale)
  return true
}

/** First, as long as the Portal has its items; false while somebody else is about it. */
async function isKitchenTold({ idpresale }: PreSaleRecord): Promise<boolean> {
  try {
    return await sendKept(idpresale, async order => {
      if (order.preSale) await tellKitchenOfPreSale(order, order.preSale)
    })
  } catch (error) {
    if (!getHttpStatus(error)) throw error
    reportError('medium', 'presale-sync', `Erro ao enviar pedido ao preparo: ${getErrorMessage(error)}`)
    return true
  }
}

/**
 * How the presale ended there; null when the Portal refuses it, which must not hold back the others. Without an answer
 * it fails, and all wait for the next pass.
 */
async function closeAtPortal(presale: PreSaleRecord): Promise<string | null> {
  const { idpresale, identificator, presaletype, consumedByDocument: iddocument } = presale
  const request = { idpresale, presaletype, lastUpdate: presale.update || presale.creation, iddocument }
  try {
    const { data } = requireAnswer(await server.post<{ outcome?: string }>('/presale/reconcile', request))
    return data.outcome || 'closed'
  } catch (error) {
    const status = getHttpStatus(error)
    if (status === 404) return 'not-found'
    if (!status) throw error
    const text = `Pré-venda ${identificator} cobrada offline recusada pelo Portal: ${getErrorMessage(error)}`
    if (!refused.has(idpresale)) reportError('medium', 'presale-sync', text)
    refused.add(idpresale)
    return null
  }
}
