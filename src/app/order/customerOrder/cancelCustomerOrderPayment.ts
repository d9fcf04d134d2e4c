import type { AppThunk } from '@/core/store'
import { releaseCustomerOrderReservation } from '@/order/portal/customerOrderCalls'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SalePayment } from '@/type/SalePayment'
import { deleteCashierMovement } from './depositMoney'

/** A deposit pays no more: its surplus stays in the drawer, and its order is free for any checkout. */
export function cancelCustomerOrderPayment({
  id_customer_order,
}: Pick<SalePayment, 'id_customer_order'>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!id_customer_order) return
    const refunds = getState().SceneSale.customerOrderRefundList
    const dropped = refunds.filter(refund => refund.idcustomerorder === id_customer_order)
    // A finalization that got no number has booked the surplus already.
    for (const { reference } of dropped) await deleteCashierMovement(reference)
    dispatch(updateSaleReducer({ customerOrderRefundList: refunds.filter(refund => !dropped.includes(refund)) }))
    // The checkout does not wait for a slow Portal.
    void releaseCustomerOrderReservation(id_customer_order)
  }
}
