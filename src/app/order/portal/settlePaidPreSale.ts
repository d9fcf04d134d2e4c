import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { compareComanda, getBase } from '@/order/rules/compareComanda'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { getUpdateStamp } from '@/order/rules/preSaleBill'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { PreSaleRecord } from '@/type/database'
import { PRESALETYPE_ERP } from '@/type/sale'
import { forgetCachedPreSale, getCachedPreSale, updateCachedPreSale } from './preSaleCache'
import { fetchComanda, IN_BACKGROUND, ONE_SHORT_ATTEMPT, postPreSaleChange } from './preSaleCalls'
import { isPortalOutOfReach, reportPreSaleFailure } from './preSaleFailures'
import { type OthersWork, tellOthersWork } from './tellOthersWork'

/** The last try for each presale: two at once would take each other's work for that of another checkout. */
const lastTries = new Map<string, Promise<unknown>>()

/**
 * Ends a presale that was paid here, or leaves in it only what its sale has not charged, and tells what others did to it
 * meanwhile. Its sale calls this, and then the reconciliation until it is done: it throws when the Portal does not do it.
 */
export function settlePaidPreSale(idpresale: string, ofSale = false): AppThunk<Promise<void>> {
  return dispatch => {
    const start = () => dispatch(settle(idpresale, ofSale))
    const work = (lastTries.get(idpresale) ?? Promise.resolve()).then(start, start)
    lastTries.set(idpresale, work)
    return work
  }
}

function settle(idpresale: string, ofSale: boolean): AppThunk<Promise<void>> {
  return async dispatch => {
    const paid = await getCachedPreSale(idpresale)
    if (!paid?.consumedByDocument) return
    const others = await findOthersWork(paid)
    try {
      await (ofSale ? unlessGone(end(paid, others)) : reconcile(paid))
    } catch (error) {
      if (!getHttpStatus(error)) await updateCachedPreSale(idpresale, { mayBeEnded: true })
      throw error
    }
    await forgetCachedPreSale(idpresale)
    if (others) void dispatch(tellOthersWork(paid, others))
  }
}

/** Null where nothing can be compared: the presale was never read here, or the ERP alone writes to it. */
async function findOthersWork(paid: PreSaleRecord): Promise<OthersWork | null> {
  if (!paid.productList || paid.presaletype === PRESALETYPE_ERP) return null
  try {
    const there = await fetchComanda(paid, IN_BACKGROUND)
    const base = getBase(paid)
    return { there, ...compareComanda(base, paid.billed ?? base, there ?? { lines: [], payments: [] }) }
  } catch (error) {
    // An answer that can't be read must not keep the presale open for ever.
    if (isPortalOutOfReach(error)) throw error
    reportPreSaleFailure('Erro ao conferir pré-venda paga', error)
    return null
  }
}

/** Deletes the presale, or leaves in it only what others have ordered and paid since. */
function end({ idpresale, presaletype }: PreSaleRecord, others: OthersWork | null) {
  if (!others?.lines.added.length) return postPreSaleChange('/presale/delete', { idpresale, presaletype })
  const { there, lines, payments } = others
  const data = { products: lines.added.map(withSerializedPizzaSnapshot), payments: payments.added }
  const request = { idpresale, presaletype, lastUpdate: there?.lastUpdate, data }
  return postPreSaleChange('/presale/update', request)
}

/** The same some time after the sale: the Portal finds by the stamp what is left. */
async function reconcile(paid: PreSaleRecord): Promise<void> {
  const { idpresale, identificator, presaletype, consumedByDocument: iddocument } = paid
  const request = { idpresale, presaletype, lastUpdate: getUpdateStamp(paid), iddocument }
  const answer = await unlessGone(server.post<{ outcome?: string }>('/presale/reconcile', request, ONE_SHORT_ATTEMPT))
  const outcome = answer ? requireAnswer(answer).data.outcome || 'closed' : 'not-found'
  await registerSuspiciousAction('presale-offline-payment', { idpresale, identificator, iddocument, outcome })
}

/** A presale that is gone is ended, perhaps by a first try whose answer was lost. */
async function unlessGone<Answer>(call: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await call
  } catch (error) {
    if (getHttpStatus(error) !== 404) throw error
    return undefined
  }
}
