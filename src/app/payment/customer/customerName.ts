import type { AppState, AppThunk } from '@/core/store'
import { continuePreSaleOpening } from '@/order/presale/continuePreSaleOpening'
import { savePreSale } from '@/order/presale/savePreSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { confirmProduct } from '@/sale/item/confirmProduct'
import { resetProduct } from '@/sale/item/resetProduct'
import { verifyRequestsOnFirstProduct } from '@/sale/item/verifyRequestsOnFirstProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SaleChange } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

/** The name is asked once the first item is in, and is that item's too. */
function callSale(calledName: string, { SceneSale: { productList, selectedPreSale } }: AppState): SaleChange {
  const isNameless = (line: SaleProduct) => !selectedPreSale && !line.customer_name
  return {
    calledName,
    ...(calledName && {
      productList: productList.map(line => (isNameless(line) ? { ...line, customer_name: calledName } : line)),
    }),
  }
}

/** Takes the name by which somebody is called, for an item or for the whole sale, and goes on with what asked for it. */
export function confirmCustomerName(name: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(
      updateSaleReducer(getState().SceneSale.product ? { productCustomerName: name } : callSale(name, getState())),
    )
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

/** Drops the product that needed a name; a sale goes on without one. */
export function cancelCustomerName(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().SceneSale.product) dispatch(resetProduct())
    else await dispatch(confirmCustomerName(''))
  }
}
