/** Ways into orders that this terminal does not take yet: each says so and leaves the sale as it is. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { cancelServiceOrderEntry } from '@/order/serviceOrder/serviceOrderEntry'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import type { CarriedRecord, FoundDocument, PreSale } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

function refuse(what: string): AppThunk<Promise<void>> {
  return async () => showFastMessage(`${what} ainda não é possível neste caixa.`, 'warning')
}

/** Opens a presale on the Portal; the operator goes on with the products. */
export function insertPreSale(_loadAfter = true, _done?: () => unknown): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    await dispatch(refuse('Abrir comandas'))
  }
}

/** Opens a presale into the sale; the sale's own payments may stay. */
export function loadPreSale(_preSale: PreSale, _keepPayments = false): AppThunk<Promise<void>> {
  return refuse('Carregar comandas')
}

/** Deletes the open presale on the Portal and starts a new sale. */
export function cancelSelectedPreSale(_permissionUser: Partial<UserRecord> | null): AppThunk<Promise<void>> {
  return refuse('Excluir comandas')
}

/** Waives the 10 % of the open presales, or charges it again. */
export function togglePreSaleSurchargeWaiver(): AppThunk<Promise<void>> {
  return refuse('Retirar os 10%')
}

export function sendDocumentToProduction(_document: FoundDocument): AppThunk<Promise<void>> {
  return refuse('Reenviar vendas ao preparo')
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
