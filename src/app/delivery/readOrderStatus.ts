import type { AppThunk } from '@/core/store'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { resolveFood99Order } from '@/delivery/food99/resolveFood99Order'
import { checkNewEvents } from '@/delivery/ifood/checkNewEvents'
import { createIFoodInstance } from '@/delivery/ifood/createIFoodInstance'
import { askWhetherCancelled, resolveIFoodOrder } from '@/delivery/ifood/resolveIFoodOrder'
import type { IFoodOrderRecord } from '@/type/database'
import type { Food99SaleLink } from '@/type/SceneSale'

/** Fetches an order's status: that it was cancelled may still be on its way here. Fails without an answer of iFood's. */
export function readOrderStatus(
  order: Pick<IFoodOrderRecord, 'idifoodorder'> | Food99SaleLink,
): AppThunk<Promise<unknown>> {
  return async dispatch => {
    if ('idfood99order' in order) return resolveFood99Order(dispatch(createFood99Instance()), order)
    const ifood = dispatch(createIFoodInstance())
    if (ifood.isCloudManaged()) return resolveIFoodOrder(ifood, order)
    const asking = askWhetherCancelled(ifood, order.idifoodorder)
    // What that finds counts also when iFood refuses to tell its events.
    return checkNewEvents(ifood).finally(() => asking)
  }
}
