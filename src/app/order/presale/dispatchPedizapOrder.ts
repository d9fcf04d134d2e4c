/*
 * Marks one Pedizap order as dispatched through the Portal, tells the outcome in a short notice
 * and then leaves the presale menu, whether the call went through or not.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { isPortalMessage } from '@/sync/client/portalRefusal'
import { leavePreSaleMenu } from './preSaleMenu'

export function dispatchPedizapOrder(pedizapid: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const request = { pedizapid, action: 'dispatch' }
    try {
      await dispatch(awaitPortal(() => postPreSaleChange('/pedizap/order-action', request)))
      showFastMessage('Pedido marcado como "saiu para entrega".')
    } catch (error) {
      // Only an error recognised as the Portal's own message is shown in its words; anything else
      // gets the general sentence.
      const text = isPortalMessage(error) ? getErrorMessage(error) : 'Não foi possível atualizar o pedido no Pedizap.'
      showFastMessage(escapeHtml(text), 'danger')
    }
    await dispatch(leavePreSaleMenu())
  }
}
