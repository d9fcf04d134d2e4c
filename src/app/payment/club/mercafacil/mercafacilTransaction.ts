import { HelperMercafacil } from '@/core/slices/HelperMercafacil'
import type { AppThunk } from '@/core/store'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { MercafacilClient } from './MercafacilClient'
import { retryMercafacilPendings } from './retryMercafacilPendings'

/** The client whose start the sale is waiting for, and the end of that start. */
const getStart = defineSaleMemory(() => ({ client: null as MercafacilClient | null, ended: Promise.resolve() }))

/** Ends when the club has answered the sale's beginning, or is given up. */
export function waitForMercafacilStart(): AppThunk<Promise<void>> {
  return (_dispatch, getState) => getStart(getState).ended
}

/** Tells the club that a sale has begun, once. Without an answer the sale goes on without the club. */
export function startMercafacilTransaction(): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const ended = dispatch(begin())
    getStart(getState).ended = ended
    return ended
  }
}

function begin(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const open = getState().HelperMercafacil.mercafacil
    const start = getStart(getState)
    if (start.client || open?.isSaleOnScreen()) return start.ended
    void dispatch(cancelMercafacilTransaction())
    void dispatch(retryMercafacilPendings())
    const client = new MercafacilClient(dispatch, getState)
    start.client = client
    try {
      await client.startTransaction()
      if (getStart(getState).client === client) {
        dispatch(HelperMercafacil.updateReducer({ mercafacil: client }))
      } else {
        await client.cancelTransaction()
      }
    } catch (error) {
      console.error('A venda segue sem o Mercafacil:', error)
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
    dispatch(HelperMercafacil.updateReducer({ mercafacil: null }))
    void client.cancelTransaction()
  }
}
