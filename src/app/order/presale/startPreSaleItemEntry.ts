/*
 * Selects a presale and sets the sale waiting for a product in a single state update, which is
 * handed to asKnownWaiter together with the presale instead of being dispatched here.
 */
import type { AppThunk } from '@/core/store'
import { withGuest } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { asKnownWaiter } from './asKnownWaiter'

/** Goes straight to the products, without reading the lines. */
export function startPreSaleItemEntry(preSale: PreSale): AppThunk<Promise<unknown>> {
  // The customer fields are merged from the sale as it stands when this step runs, not when the
  // thunk is created.
  const start: AppThunk<Promise<void>> = (dispatch, getState) =>
    dispatch(
      updateSaleReducer({
        selectedPreSale: preSale,
        preSaleIdentificator: preSale.identificator ?? '',
        ...withGuest(getState().SceneSale, preSale, false),
        saleStatus: STATUS_WAITING_PRODUCT,
      }),
    )
  return asKnownWaiter(start, preSale)
}
