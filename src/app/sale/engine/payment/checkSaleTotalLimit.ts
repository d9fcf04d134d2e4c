import type { AppThunk } from '@/core/store'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'

/** The most that the items of one coupon may add up to, before discounts. */
const MAX_TOTAL_ITEMS = 200_000

/** Stops a sale above the limit, and says so; true when it did. */
export function checkSaleTotalLimit(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    if (sale.totalItems <= MAX_TOTAL_ITEMS) return false
    const isSelfCheckout = settings.general.saleModel === SALEMODEL_SELFCHECKOUT
    if (!isSelfCheckout && sale.saleStatus !== STATUS_WAITING_PAYMENT_METHOD) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, nextSaleStatus: null }))
      dispatch(setInteractiveHuman(''))
    }
    dispatch(updateSaleReducer({ interactiveError: 'Total não pode ser maior que R$ 200.000,00' }))
    return true
  }
}
