import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { MercafacilClient } from './MercafacilClient'
import { addFinalized, isFinalized, readPendings, removePending } from './mercafacilStorage'

const LOOK_BACK_MS = 30 * 86_400_000

/** The stores, by the function that reads their state, in which a run is under way. */
const running = new WeakSet<object>()

/** Repeats the confirmations and cancellations that the club did not get. Never fails. */
export function retryMercafacilPendings(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (running.has(getState)) return
    running.add(getState)
    for (const pending of readPendings()) {
      const { transactionId, method } = pending ?? {}
      try {
        if (transactionId && (method === 'cancelTransaction' || method === 'confirmTransaction')) {
          const mayBeSale = method === 'cancelTransaction' && !isFinalized(transactionId)
          if (mayBeSale && (await becameSale(transactionId))) addFinalized(transactionId)
          if (!(await new MercafacilClient(dispatch, getState, transactionId)[method](false))) continue
        }
        removePending(pending)
      } catch (error) {
        console.error('Falha ao repetir uma pendência do Mercafacil:', error)
      }
    }
    running.delete(getState)
  }
}

/** A budget or a return carries the id too, but is no purchase. */
async function becameSale(transactionId: string): Promise<boolean> {
  const document = await db.document
    .where('created')
    .above(new Date(trustedNow().getTime() - LOOK_BACK_MS))
    .reverse()
    .filter(({ mercafaciltransactionid }) => mercafaciltransactionid === transactionId)
    .first()
  return document?.operation === 'sale' || document?.operation === 'service'
}
