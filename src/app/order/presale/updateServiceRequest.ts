/*
 * Reports the new status of a table's call to the portal and writes the settled id and status into
 * the presale known here. The notice and the refresh of the list come after that, so a failure on
 * the way skips them and shows its own notice.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { isRecord } from '@/helper/Function/json'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { changeKnownPreSale } from '@/order/portal/changeKnownPreSale'
import { listPreSales } from '@/order/portal/listPreSales'
import { ONE_SHORT_ATTEMPT } from '@/order/portal/preSaleCalls'
import { noticePreSaleFailure } from '@/order/portal/preSaleFailures'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'

/** The waiter takes over a table's call, or has dealt with it. */
export function updateServiceRequest(status: 'acknowledged' | 'handled'): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const preSale = getState().SceneSale.selectedPreSale
    if (!preSale?.servicerequestid) return
    const sent = { idpresaleservicerequest: preSale.servicerequestid, status }
    try {
      const update = () => server.post('/presale/service-request/update', sent, ONE_SHORT_ATTEMPT)
      const answer = await dispatch(awaitPortal(update))
      const { request } = requireAnswer(answer).data
      // The portal's answer wins where it has a value. Without a request record, 'handled' for
      // call 12 is stored as id '12' and status 'handled', just as it was sent.
      const settled = isRecord(request) ? request : {}
      const servicerequestid = String(settled.idpresaleservicerequest ?? sent.idpresaleservicerequest)
      const servicerequeststatus = String(settled.status ?? status)
      // Uses the presale read before the call, so the change reaches the right one even if another
      // has been selected meanwhile.
      await dispatch(changeKnownPreSale(preSale.idpresale, { servicerequestid, servicerequeststatus }))
      showFastMessage(status === 'acknowledged' ? 'Atendimento assumido.' : 'Atendimento concluído.')
      await dispatch(listPreSales())
    } catch (error) {
      noticePreSaleFailure('Erro ao atualizar atendimento', error, 'presale-service-request')
    }
  }
}
