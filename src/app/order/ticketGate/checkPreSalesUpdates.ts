import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { getPendingReconcileIds } from '@/order/portal/preSaleCache'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { readPreSaleList } from '@/order/portal/readPreSaleAnswers'
import { server } from '@/sync/client/PortalClient'
import type { PreSale } from '@/type/SceneSale'
import { writeTicketGateFile } from './ticketGateFiles'

/** How the shell refuses an identificator that is no plain file name. */
const BAD_NAME = 'Nome de arquivo inválido'

/** Tells the gate of the comandas that changed on other devices. What fails comes again in the next poll. */
export function checkPreSalesUpdates(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const query = { ticketgateupdated: '0', presaletype: getState().SceneSale.preSaleType ?? undefined }
    try {
      const answer = await server.get('/presale/list', query, { redundance: false })
      if (answer === true) return
      // Their guests have paid here.
      const paid = await getPendingReconcileIds()
      for (const preSale of readPreSaleList(answer.data)) {
        if (paid.has(preSale.idpresale)) continue
        await dispatch(writeGateState(preSale))
        const { idpresale, presaletype, identificator } = preSale
        const data = { identificator, ticketgateupdated: true }
        await postPreSaleChange('/presale/update', { idpresale, presaletype, data })
      }
    } catch (error) {
      console.error('checkPreSalesUpdates', error)
    }
  }
}

function writeGateState(preSale: PreSale): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(writeTicketGateFile(preSale, preSale.totalpresale ? 'C' : 'L'))
    } catch (error) {
      // Such a comanda will never have a file: marked all the same, it does not hold back the others.
      if (!getErrorMessage(error).includes(BAD_NAME)) throw error
      reportError('medium', 'presale', `Comanda sem arquivo na catraca: ${getErrorMessage(error)}`)
    }
  }
}
