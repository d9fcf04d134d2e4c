import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { describePreSaleFailure, isAborted } from '@/order/portal/preSaleFailures'
import { updatePreSaleFields } from '@/order/presale/updatePreSaleFields'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { saveTable } from './saveTable'
import { isTableClosed, TABLE_NOT_READY } from './tableState'

export type ServiceType = 'service' | 'payment'

const CALLED: Record<ServiceType, string> = {
  service: 'Chamamos o garçom para ajudar você.',
  payment: 'Chamamos o garçom para fechar a mesa.',
}

/** Sends the order, closes the table when the bill is asked for, and only then calls. A second touch joins the first. */
export function requestTableService(type: ServiceType, peopleCount: number): AppThunk<Promise<void>> {
  const request: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const preSale = getState().SceneSale.selectedPreSale
    if (!preSale) return showFastMessage(TABLE_NOT_READY, 'warning')
    if (!(await dispatch(saveTable()))) return
    const call = () => dispatch(callWaiter(type, peopleCount))
    if (type === 'service' || isTableClosed(getState())) await call()
    else await dispatch(updatePreSaleFields(preSale.idpresale, { status: 'closed' }, call))
  }
  return runSaleCommand(request, { joinAs: 'requestTableService', locks: true })
}

export function callWaiter(type: ServiceType, peoplecount = 1): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { selectedPreSale, totalFinal: total } = getState().SceneSale
    if (!selectedPreSale) return showFastMessage(TABLE_NOT_READY, 'warning')
    const request = { idpresale: selectedPreSale.idpresale, type, peoplecount, total }
    try {
      const call = () => server.post('/presale/service-request', request, { abortOnRepeat: true })
      requireAnswer(await dispatch(awaitPortal(call)))
      showFastMessage(CALLED[type])
    } catch (error) {
      if (isAborted(error)) return
      showFastMessage(describePreSaleFailure(error) || 'Não foi possível chamar o garçom. Tente novamente.', 'danger')
    }
  }
}
