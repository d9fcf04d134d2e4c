import type { AppThunk } from '@/core/store'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { createIFoodInstance } from '@/delivery/ifood/createIFoodInstance'
import { updateOrderDetail } from '@/delivery/ifood/fetchOrderDetail'
import type { OrderRow } from '@/delivery/order/listOrders'
import { readOrderStatus } from '@/delivery/readOrderStatus'
import { getErrorMessage } from '@/helper/Function/errors'
import { sleep } from '@/helper/Function/sleep'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import type { Food99OrderRecord, IFoodOrderRecord } from '@/type/database'

const PATIENCE_MS = 8_000
/** The Portal may also have asked for something long. */
const MESSAGES_PATIENCE_MS = 3_000
/** A closing bills dozens of orders: it does not wait for each of them while the line is dead. */
const SILENCE_MS = 60_000

/**
 * Fetches an order's status and items once more before its coupon: their last change may still be on its way here. What
 * can't be read in time is billed as it is stored.
 */
export function readOrderAgain(row: OrderRow, isBatch = false): AppThunk<Promise<void>> {
  return async dispatch => {
    const isIFood = 'idifoodorder' in row
    const marketplace = isIFood ? dispatch(createIFoodInstance()) : dispatch(createFood99Instance())
    if (isBatch && performance.now() - marketplace.lastSilenceAt < SILENCE_MS) return
    const reading = dispatch(isIFood ? readIFoodOrder(row) : readFood99Order(row))
    const isRead = await Promise.race([reading.then(() => true), sleep(PATIENCE_MS)])
    if (!isRead) marketplace.lastSilenceAt = performance.now()
  }
}

function readIFoodOrder(row: IFoodOrderRecord): AppThunk<Promise<unknown>> {
  return dispatch => {
    const ifood = dispatch(createIFoodInstance())
    const log = (error: unknown) => ifood.log(`Pedido não relido antes do cupom: ${getErrorMessage(error)}`)
    return Promise.all([
      dispatch(readOrderStatus(row)).catch(log),
      updateOrderDetail(ifood, row.idifoodorder).catch(log),
    ])
  }
}

/** First all messages that wait at the Portal: an old one would overwrite what is read here. */
function readFood99Order(row: Food99OrderRecord): AppThunk<Promise<unknown>> {
  return async dispatch => {
    await Promise.race([dispatch(pollRemoteRequest()), sleep(MESSAGES_PATIENCE_MS)])
    const food99 = dispatch(createFood99Instance())
    const log = (error: unknown) => food99.log(`Pedido não relido antes do cupom: ${getErrorMessage(error)}`)
    return Promise.all([
      dispatch(readOrderStatus(row)).catch(log),
      food99.updateOrderDetail(row.idfood99order).catch(log),
    ])
  }
}
