import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { logFailure } from '@/helper/Function/report/logFailure'
import { reportError } from '@/helper/Function/report/reportError'
import { changeKnownPreSale } from '@/order/portal/changeKnownPreSale'
import { getPendingReconcileIds } from '@/order/portal/preSaleCache'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { isPortalOutOfReach, isPreSaleConflict } from '@/order/portal/preSaleFailures'
import { readPreSaleList } from '@/order/portal/readPreSaleAnswers'
import { isInBill } from '@/order/rules/preSaleBill'
import { server } from '@/sync/client/PortalClient'
import type { PreSale } from '@/type/SceneSale'
import { releaseCards } from './releaseGuests'
import { createLiberationFile, findHeldNumber, watchReleases, writeTicketGateFile } from './ticketGateFiles'

/** How the shell refuses an identificator that is no plain file name. */
const BAD_NAME = 'Nome de arquivo inválido'

/** Tells the gate of the comandas that changed on other devices. What fails comes again in the next poll. */
export function checkPreSalesUpdates(): AppThunk<Promise<void>> {
  return (dispatch, getState) =>
    watchReleases(async released => {
      const query = { ticketgateupdated: '0', presaletype: getState().SceneSale.preSaleType ?? undefined }
      try {
        const paidBefore = await getPendingReconcileIds()
        const answer = await server.get('/presale/list', query, { redundance: false })
        if (answer === true) return
        for (const preSale of readPreSaleList(answer.data)) {
          if (paidBefore.has(preSale.idpresale) || released.has(preSale.idpresale)) continue
          const formerNumber = await findHeldNumber(preSale)
          if (formerNumber) await dispatch(releaseCards(preSale, [formerNumber]))
          await dispatch(writeGateState(preSale))
          // The mark changes the stamp, and the cashier's next save would be refused: it waits until he is done.
          const sale = getState().SceneSale
          const isInUse = isInBill(sale, preSale) || sale.selectedPreSale?.idpresale === preSale.idpresale
          if (!isInUse) await dispatch(markOnPortal(preSale))
        }
      } catch (error) {
        if (!isPortalOutOfReach(error)) logFailure('checkPreSalesUpdates', error)
      }
    })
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

function markOnPortal(preSale: PreSale): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { idpresale, presaletype, identificator } = preSale
    try {
      const stamp = await postPreSaleChange('/presale/update', {
        idpresale,
        presaletype,
        data: { identificator, ticketgateupdated: true },
      })
      // A list on screen that was up to date stays so. Lines that were read meanwhile keep the stamp they came with.
      const sale = getState().SceneSale
      const isListed = sale.preSaleList.some(
        listed => listed.idpresale === idpresale && listed.update === preSale.update,
      )
      if (isListed && !isInBill(sale, preSale)) await dispatch(changeKnownPreSale(idpresale, stamp))
    } catch (error) {
      if (!isPreSaleConflict(error)) throw error
      // Paid at another checkout since the list was read, it will never be listed again.
      await dispatch(createLiberationFile(preSale))
    }
  }
}
