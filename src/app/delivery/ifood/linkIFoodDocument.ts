/*
 * Records on an order's row which document billed it, and has the order list read again whether
 * the link was written or refused.
 */
import type { AppThunk } from '@/core/store'
import { refreshIFoodOrderList } from '@/delivery/order/refreshOrderList'
import { db } from '@/helper/Database/database'
import { reportError } from '@/helper/Function/report/reportError'

/** Links an order to the document that billed it. The first link stays for ever. */
export function linkIFoodDocument(orderId: string, iddocument: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const linked = (await db.ifoodorder.get(orderId))?.iddocument
    // A null link counts as free, so an order let go by releaseBilledOrders can be linked again.
    if (!linked) await db.ifoodorder.update(orderId, { iddocument })
    else if (linked !== iddocument) {
      const text = `Tentativa de re-vincular pedido ${orderId}: ja vinculado ao documento ${linked}, ignorando documento ${iddocument}.`
      reportError('high', 'ifood-order', text)
    }
    await dispatch(refreshIFoodOrderList())
  }
}
