/*
 * Puts the sale at the customer search for a delivery, clearing the chosen customer and what an
 * earlier registration left: its reason and its prefilled fields.
 */
import type { AppThunk } from '@/core/store'
import { withCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SEARCHING_CUSTOMER } from '@/type/sale'

/** A delivery begins with whom it goes to. */
export function openDeliveryCustomerSearch(): AppThunk<Promise<void>> {
  // The fields from withCustomer are spread last, so they win over any of the same name above.
  return (dispatch, getState) =>
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_SEARCHING_CUSTOMER,
        customerSearchReason: 'delivery',
        createCustomerModalReason: null,
        createCustomerPrefill: null,
        ...withCustomer(getState().SceneSale, null),
      }),
    )
}
