/** Ways into orders that this terminal does not take yet: each says so and leaves the sale as it is. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { cancelServiceOrderEntry } from '@/order/serviceOrder/serviceOrderEntry'
import type { CarriedRecord } from '@/type/SceneSale'

function refuse(what: string): AppThunk<Promise<void>> {
  return async () => showFastMessage(`${what} ainda não é possível neste caixa.`, 'warning')
}

export function startServiceOrderLoad(): AppThunk<Promise<void>> {
  return refuse('Carregar ordens de serviço')
}

/** Opens the service order with this number into the sale; false when it could not. */
export function loadServiceOrder(_code: string): AppThunk<Promise<boolean>> {
  return async dispatch => {
    await dispatch(startServiceOrderLoad())
    await dispatch(cancelServiceOrderEntry())
    return false
  }
}

export function openCustomerOrders(): AppThunk<Promise<void>> {
  return refuse('Atender encomendas')
}

export function loadCustomerLastPurchases(): AppThunk<Promise<void>> {
  return refuse('Consultar as últimas compras')
}

/** Adds the items of an earlier purchase to the sale. */
export function repeatCustomerPurchase(_purchase: CarriedRecord): AppThunk<Promise<void>> {
  return refuse('Repetir uma compra')
}
