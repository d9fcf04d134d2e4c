import type { AppThunk } from '@/core/store'
import { continuePreSaleOpening } from '@/order/presale/continuePreSaleOpening'
import { savePreSale } from '@/order/presale/savePreSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { confirmProduct } from '@/sale/item/confirmProduct'
import { resetProduct } from '@/sale/item/resetProduct'
import { verifyRequestsOnFirstProduct } from '@/sale/item/verifyRequestsOnFirstProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Takes the customer's name, which may be empty, and goes on with what asked for it. */
export function confirmCustomerName(customerName: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer({ customerName }))
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const isAskedForEachProduct = settings.presale.askCustomerName === 'product'
    if (sale.product || (sale.preSaleIdentificator && isAskedForEachProduct)) {
      await dispatch(confirmProduct())
    } else if (sale.preSaleIdentificator) {
      await dispatch(savePreSale(() => dispatch(continuePreSaleOpening())))
    } else if (sale.verifyingRequestsOnFirstProduct) {
      await dispatch(verifyRequestsOnFirstProduct())
    } else {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    }
  }
}

/** Leaves the customer without a name: the product that needed it is dropped, or the sale begins anew. */
export function cancelCustomerName(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    if (settings.presale.askCustomerName !== 'product') await dispatch(resetSaleState())
    else if (sale.verifyingRequestsOnFirstProduct) await dispatch(verifyRequestsOnFirstProduct())
    else await dispatch(resetProduct())
  }
}
