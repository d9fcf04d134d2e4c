/*
 * Recovers from a selected payment method that can no longer be found, by reporting it and
 * returning the operator to a freshly loaded list.
 */
import type { AppThunk } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** The method was deleted by a synchronization while the operator was paying: the methods are offered anew. */
export function reportMissingPaymentMethod(step: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { selectedPaymentMethodIndex: index, paymentMethodList: list } = getState().SceneSale
    // Index and length were read before the reload, so the report describes the list in which the
    // search failed: index 3 with length 3 points just past its end.
    reportError(
      'medium',
      'terminal-sale',
      `Forma de pagamento nao encontrada ao confirmar ${step}. Indice: ${index ?? null}, tamanho da lista: ${list?.length ?? null}`,
    )
    await dispatch(loadPaymentMethodList())
    await dispatch(backToPaymentMethods())
    // Set last, so that nothing the two steps above write can replace the message.
    dispatch(updateSaleReducer({ interactiveError: 'Forma de pagamento não encontrada. Selecione novamente.' }))
  }
}
