import { HelperMercafacil } from '@/core/slices/HelperMercafacil'
import type { AppThunk } from '@/core/store'
import { logFailure } from '@/helper/Function/report/logFailure'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { MercafacilClient } from './MercafacilClient'
import { keepOpenTransaction, queueLostTransaction } from './mercafacilStorage'
import { retryMercafacilPendings } from './retryMercafacilPendings'

/** The client whose start the sale is waiting for. */
const getStart = defineSaleMemory(() => ({ client: null as MercafacilClient | null }))

/** Tells the club that a sale has begun, once. Without an answer the sale goes on without the club. */
export function startMercafacilTransaction(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const open = getState().HelperMercafacil.mercafacil
    const start = getStart(getState)
    if (start.client || open?.isSaleOnScreen()) return
    void dispatch(cancelMercafacilTransaction())
    queueLostTransaction()
    void dispatch(retryMercafacilPendings())
    const client = new MercafacilClient(dispatch, getState)
    start.client = client
    try {
      await client.startTransaction()
      if (getStart(getState).client === client) {
        keepOpenTransaction(client.transactionId)
        dispatch(HelperMercafacil.updateReducer({ mercafacil: client }))
      } else {
        await client.cancelTransaction()
      }
    } catch (error) {
      logFailure('A venda segue sem o Mercafacil:', error)
    } finally {
      if (start.client === client) start.client = null
    }
  }
}

/** Ends the open transaction; one whose sale was stored stays a purchase at the club. */
export function cancelMercafacilTransaction(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    getStart(getState).client = null
    const client = getState().HelperMercafacil.mercafacil
    if (!client) return
    keepOpenTransaction(null)
    dispatch(HelperMercafacil.updateReducer({ mercafacil: null }))
    void client.cancelTransaction()
  }
}
