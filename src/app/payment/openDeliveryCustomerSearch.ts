/*
 * Puts the sale into its customer-searching status for a delivery and clears the selected customer
 * and the create-customer fields, so no earlier choice carries over.
 */
import type { AppThunk } from '@/core'
import { updateSaleReducer } from '@/sale/engine'
import { STATUS_SEARCHING_CUSTOMER } from '@/type/sale'

/** A delivery begins with whom it goes to. */
export function openDeliveryCustomerSearch(): AppThunk<Promise<void>> {
  return updateSaleReducer({
    saleStatus: STATUS_SEARCHING_CUSTOMER,
    customerSearchReason: 'delivery',
    createCustomerModalReason: null,
    createCustomerPrefill: null,
    selectedCustomer: null,
  })
}
