import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'
import { leavePreSaleMenu } from './preSaleMenu'

export function dispatchPedizapOrder(pedizapid: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const request = { pedizapid, action: 'dispatch' }
    try {
      await dispatch(awaitPortal(() => postPreSaleChange('/pedizap/order-action', request)))
      showFastMessage('Pedido marcado como "saiu para entrega".')
    } catch (error) {
      showFastMessage(describePreSaleFailure(error) || 'Não foi possível atualizar o pedido no Pedizap.', 'danger')
    }
    await dispatch(leavePreSaleMenu())
  }
}
