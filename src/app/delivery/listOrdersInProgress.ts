import type { AppThunk } from '@/core/store'
import { updateFood99ManagerScene } from '@/delivery/food99/refreshFood99OrderList'
import { updateIFoodManagerScene } from '@/delivery/ifood/refreshIFoodOrderList'
import type { DeliveryProvider } from '@/delivery/order/DeliveryOrder'

/** Has a marketplace's scene list what waits for the store, whatever was looked up there last. */
export function listOrdersInProgress(provider: DeliveryProvider): AppThunk {
  const filter = { orderListFilterStatus: '', orderListSearch: '' }
  return provider === 'ifood' ? updateIFoodManagerScene(filter) : updateFood99ManagerScene(filter)
}
