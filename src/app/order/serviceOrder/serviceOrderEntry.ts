/** Whether a service order may be billed now, and the question for its number. */

import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { isPosServiceSaleEnabled } from '@/helper/Function/product/serviceKind'
import { serviceOrderAllowedInOperation } from '@/order/rules/orderSettings'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { isCounter } from '@/type/saleModels'

/** Why no service order may be loaded into this sale; null when one may. */
export function canLoadServiceOrder(settings: HelperSettings, sale: SceneSaleState): string | null {
  if (!isPosServiceSaleEnabled(settings)) return 'A venda de serviços (OS) não está liberada neste caixa.'
  if (sale.serviceOrder) return 'Já existe uma OS carregada nesta venda.'
  if (!serviceOrderAllowedInOperation(settings, sale.operation)) {
    return sale.operation === is.OPERATION_BUDGET
      ? 'Para cobrar a OS no orçamento, ative "Permitir meios de pagamento nos orçamentos" nas configurações do Portal.'
      : 'A OS só pode ser carregada em uma venda normal ou em um orçamento com pagamento.'
  }
  if (sale.selectedPreSale || sale.preSaleListForPayment.length > 0 || sale.preSaleType) {
    return 'Não é possível carregar uma OS com uma pré-venda ou pedido em andamento.'
  }
  if (sale.ifoodOrder || sale.food99Order || sale.idDocumentReference || sale.budgetOringinId) {
    return 'Não é possível carregar uma OS nesta venda.'
  }
  const isEmpty = sale.productList.length === 0 && sale.paymentList.length === 0
  return isEmpty ? null : 'Para carregar uma OS a venda precisa estar vazia.'
}

/** True, and the operator knows why, when the number may not be asked for. */
function refuseEntry(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { HelperSettings: settings, SceneSale: sale } = getState()
    const interactiveError = isCounter(settings.general)
      ? canLoadServiceOrder(settings, sale)
      : 'A OS só pode ser carregada nos modelos de venda tradicional e categorizado.'
    if (interactiveError) dispatch(updateSaleReducer({ interactiveError }))
    return interactiveError !== null
  }
}

/** Asks for the permission, then for the order's number; false when it refused. */
export function startServiceOrderLoad(): AppThunk<boolean> {
  return dispatch => {
    if (dispatch(refuseEntry())) return false
    dispatch(
      askPermission('can_bill_service_order', ({ iduser }) => {
        if (dispatch(refuseEntry())) return
        const serviceOrderSupervisorId = iduser === getLoggedUser()?.iduser ? null : iduser
        dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_SERVICE_ORDER_CODE, serviceOrderSupervisorId }))
      }),
    )
    return true
  }
}

/** Leaves the question for the number of a service order. */
export function cancelServiceOrderEntry(): AppThunk<Promise<void>> {
  return updateSaleReducer({
    saleStatus: is.STATUS_WAITING_PRODUCT,
    serviceOrderSupervisorId: null,
    interactiveHumanIn: '',
    interactiveHumanOut: '',
  })
}

export function parseServiceOrderCode(text: string): number | null {
  return (/^\d{1,9}$/.test(text.trim()) && Number(text)) || null
}
