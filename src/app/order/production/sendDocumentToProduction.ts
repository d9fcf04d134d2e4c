import type { AppThunk } from '@/core/store'
import type { DocumentRecord } from '@/type/database'
import { assignProductionOrderNumber } from './assignProductionOrderNumber'
import { forgetKitchenOrdersOf, type KitchenOrder } from './kitchenOrders'
import { sendKitchenOrder } from './sendKitchenOrder'

export type ProductionOptions = Pick<KitchenOrder, 'manual' | 'salePriority' | 'pizzaProductIds'>

/** Has the Portal print a stored sale at the places that prepare its items. Never throws: the operator is told. */
export function sendDocumentToProduction(
  document: DocumentRecord,
  options: ProductionOptions = {},
): AppThunk<Promise<{ sent: boolean }>> {
  return async (dispatch, getState) => {
    const settings = getState().HelperSettings
    const { iddocument } = document
    await assignProductionOrderNumber(document, settings)
    if (options.manual) await forgetKitchenOrdersOf(iddocument)
    const sending = dispatch(sendKitchenOrder({ iddocument, ...options }, document)).then(
      sent => ({ sent }),
      () => ({ sent: false }),
    )
    // Where the Portal numbers the orders, the coupon needs its answer.
    return settings.presale.sharedAutonumber === false && !options.manual ? { sent: true } : sending
  }
}
