/** Ways into orders that this terminal does not take yet: each says so and leaves the sale as it is. */

import { type AppThunk, showFastMessage } from '@/core'
import type { UserRecord } from '@/type/database'
import type { FoundDocument } from '@/type/SceneSale'

function refuse(what: string): AppThunk<Promise<void>> {
  return async () => showFastMessage(`${what} ainda não é possível neste caixa.`, 'warning')
}

export function insertPreSale(_loadAfter = true, _done?: () => unknown): AppThunk<Promise<void>> {
  return refuse('Abrir comandas')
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

export function openCustomerOrders(): AppThunk<Promise<void>> {
  return refuse('Atender encomendas')
}

export function loadCustomerLastPurchases(): AppThunk<Promise<void>> {
  return refuse('Consultar as últimas compras')
}
