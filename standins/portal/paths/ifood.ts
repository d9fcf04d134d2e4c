/*
 * Answers the terminals' calls about iFood orders, mostly by handing them to the order book, which
 * carries out actions, lists reasons and supplies the detail. Lookups read the `ifoodorder` table
 * and report an unknown order in the body of the answer, while a refused action is thrown as a
 * `Refusal`. Printing for the kitchen works from the items sent in the request and does not read
 * the order.
 */
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import { actAtIFood, getRelayedDetail, listIFoodReasons } from '../marketplace/orderBook'
import type { Row } from '../tables'
import { printOnProductionPlaces } from './production'

/** What the Portal relays to iFood for a grocery, and the kitchen's printout of any iFood order. */
export const ifood: Paths = {
  'POST /ifood/order-action': (state, { fields }) => {
    // The order book returns the text of its refusal, or something falsy when the action went
    // through.
    const refusal = actAtIFood(state, String(fields.orderId), String(fields.action), (fields.data || {}) as Row)
    if (refusal) throw new Refusal(422, refusal)
    return {}
  },

  'POST /ifood/order-cancellation-reasons': (state, { fields }) =>
    listIFoodReasons(state.tables.get('ifoodorder', fields.orderId)),

  'POST /ifood/order-detail': (state, { fields }) => {
    const order = state.tables.get('ifoodorder', fields.orderId)
    return order ? { httpcode: 200, detail: getRelayedDetail(order) } : { httpcode: 404, message: 'Order not found' }
  },

  'POST /ifood/order-status': (state, { fields }) => {
    const order = state.tables.get('ifoodorder', fields.orderId)
    return {
      known: Boolean(order),
      status: order?.status,
      concludedWithoutIFood: order?.concludedWithoutIFood === true,
    }
  },

  'POST /ifood/order-production-print': (state, { fields }) => {
    // The name comes from the product table and replaces one sent with the item.
    const lines = asList(fields.items).map(item => ({
      ...item,
      product_name: state.tables.get('product', item.idproduct)?.name,
    }))
    printOnProductionPlaces(state, `IFOOD ${fields.displayId} ${fields.customerName}`, lines)
    return {}
  },
}
