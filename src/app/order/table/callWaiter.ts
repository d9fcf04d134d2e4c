/*
 * Sends a table's request for service or for the bill to the Portal, after its order has been
 * saved. The steps are chained as callbacks: the save runs the close or the call once it has gone
 * through, and the close runs the call, so a failed step leaves the waiter uncalled. The sale in
 * the store is what the steps share, and it is read anew before the request goes out.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { ONE_SHORT_ATTEMPT } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure, isAborted } from '@/order/portal/preSaleFailures'
import { savePreSale } from '@/order/presale/savePreSale'
import { updatePreSaleFields } from '@/order/presale/updatePreSaleFields'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'

export const TABLE_NOT_READY = 'A mesa ainda está sendo preparada. Aguarde um instante e tente novamente.'

export type ServiceType = 'service' | 'payment'

const CALLED: Record<ServiceType, string> = {
  service: 'Chamamos o garçom para ajudar você.',
  payment: 'Chamamos o garçom para fechar a mesa.',
}

export function isTableClosed({ SceneSale }: AppState): boolean {
  return SceneSale.selectedPreSale?.status === 'closed'
}

/** Sends the order, closes the table when the bill is asked for, and only then calls. */
export function requestTableService(type: ServiceType, peopleCount: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const preSale = getState().SceneSale.selectedPreSale
    const call = () => dispatch(callWaiter(type, peopleCount))
    // Without a presale the call ends in the warning of callWaiter; for a closed table the waiter
    // is called without another save.
    if (!preSale || isTableClosed(getState())) return call()
    const close = () => dispatch(updatePreSaleFields(preSale.idpresale, { status: 'closed' }, call))
    await dispatch(savePreSale(type === 'service' ? call : close))
  }
}

function callWaiter(type: ServiceType, peoplecount: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read here and not handed over by requestTableService, because the save in between can change
    // the presale and the total.
    const { selectedPreSale, totalFinal: total } = getState().SceneSale
    if (!selectedPreSale) return showFastMessage(TABLE_NOT_READY, 'warning')
    const request = { idpresale: selectedPreSale.idpresale, type, peoplecount, total }
    try {
      const options = { ...ONE_SHORT_ATTEMPT, abortOnRepeat: true }
      const call = () => server.post('/presale/service-request', request, options)
      requireAnswer(await dispatch(awaitPortal(call)))
      showFastMessage(CALLED[type])
    } catch (error) {
      // An aborted request ends without a message, neither of success nor of failure.
      if (isAborted(error)) return
      showFastMessage(describePreSaleFailure(error) || 'Não foi possível chamar o garçom. Tente novamente.', 'danger')
    }
  }
}
