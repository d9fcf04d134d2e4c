import type { AppThunk } from '@/core/store'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { resolveFood99Order } from '@/delivery/food99/resolveFood99Order'
import { checkNewEvents } from '@/delivery/ifood/checkNewEvents'
import { createIFoodInstance } from '@/delivery/ifood/createIFoodInstance'
import { updateOrderDetail } from '@/delivery/ifood/fetchOrderDetail'
import { askWhetherCancelled, resolveIFoodOrder } from '@/delivery/ifood/resolveIFoodOrder'
import { getStoredOrder, type OrderKey, type OrderRow } from '@/delivery/order/listOrders'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sleep } from '@/helper/Function/sleep'

const PATIENCE_MS = 4_000

/**
 * The order as its customer wants it now, before its coupon: his last change may still be on its way here. What can't be
 * read in time counts as it is stored.
 */
export function readOrderAgain(order: OrderKey): AppThunk<Promise<OrderRow | undefined>> {
  return async dispatch => {
    const readings = 'idfood99order' in order ? dispatch(readFood99Order(order)) : dispatch(readIFoodOrder(order))
    const log = (error: unknown) => logFailure('Pedido não relido antes do cupom:', error)
    await Promise.race([Promise.all(readings.map(reading => reading.catch(log))), sleep(PATIENCE_MS)])
    return getStoredOrder(order)
  }
}

function readFood99Order(order: Extract<OrderKey, { idfood99order: string }>): AppThunk<Promise<unknown>[]> {
  return dispatch => {
    const food99 = dispatch(createFood99Instance())
    return [resolveFood99Order(food99, order), food99.updateOrderDetail(order.idfood99order)]
  }
}

function readIFoodOrder(order: Extract<OrderKey, { idifoodorder: string }>): AppThunk<Promise<unknown>[]> {
  return dispatch => {
    const ifood = dispatch(createIFoodInstance())
    const statuses = ifood.isCloudManaged()
      ? [resolveIFoodOrder(ifood, order)]
      : // Another checkout may have got the event of the cancellation.
        [checkNewEvents(ifood), askWhetherCancelled(ifood, order.idifoodorder)]
    return [...statuses, updateOrderDetail(ifood, order.idifoodorder)]
  }
}
