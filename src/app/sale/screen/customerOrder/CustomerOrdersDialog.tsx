/*
 * Draws the customer order view that the store names while orders are being managed, and nothing
 * in any other status.
 */
import { useAppState } from '@/core/store'
import { STATUS_MANAGING_CUSTOMER_ORDER } from '@/type/sale'
import { CancelOrderView } from './CancelOrderView'
import { DepositView } from './DepositView'
import { NewOrderView } from './NewOrderView'
import { OrderListView } from './OrderListView'

const VIEWS = { list: OrderListView, new: NewOrderView, deposit: DepositView, cancel: CancelOrderView }

/** Goods that customers collect later. Each view begins empty whenever it is entered. */
export function CustomerOrdersDialog() {
  // Switching views changes the component type, so React unmounts the old view together with its
  // typed state.
  const View = useAppState(({ SceneSale: { saleStatus, customerOrderView } }) =>
    saleStatus === STATUS_MANAGING_CUSTOMER_ORDER ? VIEWS[customerOrderView] : null,
  )
  return View && <View />
}
