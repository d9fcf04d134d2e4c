/*
 * Hands an iFood order to the common billing of billDeliveryOrder; no claim is requested here.
 * When that billing loads the order, the sale attempt stored on the row is looked up first. A
 * coupon that is found is linked to the order again and returned as the existing document, and an
 * attempt whose document has no number yet is passed on to the new sale.
 */
import type { AppThunk } from '@/core/store'
import { createIFoodInstance } from '@/delivery/ifood/createIFoodInstance'
import { linkIFoodDocument } from '@/delivery/ifood/linkIFoodDocument'
import { normalizeIFoodOrder } from '@/delivery/ifood/normalizeIFoodOrder'
import { safeStringify } from '@/helper/Function/json'
import { findRegisteredSaleAttempt, findUnnumberedDocument } from '@/sale/state/saleAttempt'
import type { IFoodOrderRecord } from '@/type/database'
import { billDeliveryOrder } from './billDeliveryOrder'
import type { BillingFailure, BillingOptions, DeliveryBillingRequest } from './DeliveryBillingRequest'

export function billIFoodOrder(row: IFoodOrderRecord, options: BillingOptions): AppThunk<Promise<BillingFailure>> {
  return dispatch => {
    const ifood = dispatch(createIFoodInstance())
    ifood.log(`Iniciando geração de documento para o pedido: ${safeStringify(row)}`)
    return dispatch(
      billDeliveryOrder({
        ...options,
        integration: ifood,
        providerLabel: 'iFood',
        orderId: row.idifoodorder,
        settings: ifood.settings,
        loadOrder: () => dispatch(loadOrder(row)),
      }),
    )
  }
}

/** A billing that a crash cut short left its attempt on the row: its coupon is linked, or its number used again. */
function loadOrder(row: IFoodOrderRecord): AppThunk<ReturnType<DeliveryBillingRequest['loadOrder']>> {
  return async dispatch => {
    const attempt = { saleAttemptId: row.saleAttemptId ?? null, saleStartedAt: row.saleStartedAt ?? null }
    // A row that has its document needs no search, and its own id wins over a found one below.
    const emitted = row.iddocument ? undefined : await findRegisteredSaleAttempt(attempt)
    if (emitted) await dispatch(linkIFoodDocument(row.idifoodorder, emitted.iddocument))
    // The attempt fields join the link only if an unnumbered document exists for them; otherwise
    // the link holds just the order row.
    return {
      order: normalizeIFoodOrder(row.detail),
      existingDocumentId: row.iddocument ?? emitted?.iddocument ?? null,
      saleOrderLink: { ifoodOrder: row, ...((await findUnnumberedDocument(attempt)) && attempt) },
    }
  }
}
