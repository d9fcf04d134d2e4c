import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { warnOfSecondCharge, warnOfSecondPayment } from '@/order/portal/chargedTwice'
import { fetchPreSaleItems, IN_BACKGROUND } from '@/order/portal/preSaleCalls'
import { takeKitchenOrder } from '@/order/production/kitchenOrders'
import { sendKitchenOrder } from '@/order/production/sendKitchenOrder'
import { withoutPayments } from '@/order/rules/compareComanda'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { isNetworkFailure, server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { type SynchronizationStep, startStep } from '@/sync/runStep'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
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
    work: full => reconcilePresales(batchSize(full)),
  }
}

export function reconcileOfflinePresales(full?: boolean, done?: () => void): AppThunk<Promise<true | undefined>> {
  return startStep(presaleStep(), full, done)
}

/** Closes at the Portal the presales that were paid here while it was out of reach. */
function reconcilePresales(limit: number): AppThunk<Promise<void>> {
  return async dispatch => {
    const presales = await db.presale.where('reconcileStatus').equals(PAID_OFFLINE).sortBy('idpresale')
    const isRefused = ({ idpresale }: PreSaleRecord) => Number(refused.has(idpresale))
    const refusedLast = presales.sort((a, b) => isRefused(a) - isRefused(b))
    for (const presale of refusedLast.slice(0, limit)) await dispatch(reconcilePreSale(presale))
  }
}

/** The presales that are being closed at the Portal now, by their sales or here, with the ends of that. */
const closing = new Map<string, Promise<unknown>>()

/** Closed by two at the same time, a presale would seem to have been ended by another checkout. */
export function noteClosing({ idpresale }: Pick<PreSaleRecord, 'idpresale'>, work: Promise<unknown>): void {
  const end = work.catch(() => {}).finally(() => closing.delete(idpresale))
  closing.set(idpresale, end)
}

/** False when the Portal refuses it; throws without an answer. */
export function reconcilePreSale(presale: Pick<PreSaleRecord, 'idpresale'>): AppThunk<Promise<boolean>> {
  return async dispatch => {
    for (let end = closing.get(presale.idpresale); end; end = closing.get(presale.idpresale)) await end
    const work = dispatch(reconcile(presale))
    noteClosing(presale, work)
    return work
  }
}

function reconcile({ idpresale }: Pick<PreSaleRecord, 'idpresale'>): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const presale = await db.presale.get(idpresale)
    if (!presale) return true
    await dispatch(tellKitchen(presale))
    const { identificator, consumedByDocument: iddocument, isEndKnown } = presale
    const paidElsewhere = await findPaymentsElsewhere(presale)
    const tellPayments = () => {
      if (paidElsewhere?.length) void dispatch(warnOfSecondPayment(presale, paidElsewhere))
    }
    const outcome = await closeAtPortal(presale).catch(async error => {
      // Every answer may have been lost: gone by the next pass, it was ended here. Still there, it may have been paid since.
      const paymentList = [...(presale.paymentList ?? []), ...(paidElsewhere ?? [])]
      if (paidElsewhere) await db.presale.update(idpresale, { isEndKnown: true, paymentList })
      tellPayments()
      throw error
    })
    if (!outcome) return false
    await registerSuspiciousAction('presale-offline-payment', { idpresale, identificator, iddocument, outcome })
    await db.presale.delete(idpresale)
    tellPayments()
    // A presale that was there a moment ago was ended by this call, whose first answer was lost.
    if (outcome === 'not-found' && !paidElsewhere && !isEndKnown) void dispatch(warnOfSecondCharge(presale))
    return true
  }
}

/** What the guests paid at other checkouts since this one last heard of the presale; null when the Portal does not tell. */
async function findPaymentsElsewhere(presale: PreSaleRecord): Promise<SalePayment[] | null> {
  try {
    const { paymentList } = await fetchPreSaleItems(presale, IN_BACKGROUND)
    const unknown = withoutPayments(paymentList, (presale.paymentList ?? []) as SalePayment[])
    // A save whose answer was lost has left payments of this checkout there, too.
    const own = new Set(await db.cashiercontrol.toCollection().primaryKeys())
    return unknown.filter(({ idcashiercontrol }) => idcashiercontrol && !own.has(idcashiercontrol))
  } catch (error) {
    // An answer that can't be read must not keep the presale open for ever, and all others with it.
    if (isNetworkFailure(error)) throw error
    return null
  }
}

/** The kitchen hears of a presale first, while the Portal still has its items. */
function tellKitchen({ idpresale }: PreSaleRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    const order = await takeKitchenOrder(idpresale)
    try {
      if (order) await dispatch(sendKitchenOrder(order))
    } catch (error) {
      if (!getHttpStatus(error)) throw error
      reportError('medium', 'presale-sync', `Erro ao enviar pedido ao preparo: ${getErrorMessage(error)}`)
    }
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
