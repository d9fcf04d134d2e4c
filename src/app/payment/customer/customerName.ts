import type { AppThunk } from '@/core/store'
import { continuePreSaleOpening } from '@/order/presale/continuePreSaleOpening'
import { savePreSale } from '@/order/presale/savePreSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { confirmProduct } from '@/sale/item/confirmProduct'
import { resetProduct } from '@/sale/item/resetProduct'
import { verifyRequestsOnFirstProduct } from '@/sale/item/verifyRequestsOnFirstProduct'
import { withName } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Takes the name by which somebody is called, for an item or for the whole sale, and goes on with what asked for it. */
export function confirmCustomerName(name: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer(getState().SceneSale.product ? { productCustomerName: name } : withName(name)))
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const isAskedForEachProduct = settings.presale.askCustomerName === 'product'
    if (sale.product || (sale.preSaleIdentificator && isAskedForEachProduct)) {
      await dispatch(confirmProduct())
    } else if (sale.preSaleIdentificator) {
      await dispatch(runSaleCommand(dispatch => dispatch(savePreSale(() => dispatch(continuePreSaleOpening())))))
    } else if (sale.verifyingRequestsOnFirstProduct) {
      await dispatch(verifyRequestsOnFirstProduct())
    } else {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    }
  }
}

/** Drops the product that needed a name. A sale without one starts anew, unless names belong to its products. */
export function cancelCustomerName(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    if (sale.product) dispatch(resetProduct())
    else if (settings.presale.askCustomerName === 'product') await dispatch(confirmCustomerName(''))
    else await dispatch(resetSaleState())
  }
}
