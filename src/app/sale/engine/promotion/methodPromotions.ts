import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { parseJson } from '@/helper/Function/json'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { clearPaymentMethodAdjustment, spreadPaymentMethodAdjustments } from '@/sale/totals/paymentMethodAdjustment'
import type { SaleChange } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD } from '@/type/sale'
import { applyPromotions } from './applyPromotions'

/** The sale before the promotions of the chosen method, which go when it is left without a payment. */
const BEFORE_METHOD = 'saleStateBeforePromotions2'

/** The sale before those of the methods that have paid, which go with the last payment. */
const BEFORE_PAYMENTS = 'saleStateBeforePayments'

export function applyMethodPromotions(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, promotionApplyedIds, promotionSumary } = getState().SceneSale
    storage.setItem(BEFORE_METHOD, JSON.stringify({ productList, promotionApplyedIds, promotionSumary }))
    await dispatch(applyPromotions(PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD))
    if (getState().SceneSale.promotionApplyedIds === promotionApplyedIds) storage.removeItem(BEFORE_METHOD)
  }
}

/** Takes off what the chosen method brought, its discount or surcharge included: no payment came of it. */
export function leavePaymentMethod(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(clearPaymentMethodAdjustment())
    await dispatch(putBack(BEFORE_METHOD))
  }
}

/** The chosen method has paid: its promotions stay. */
export function keepMethodPromotions(): void {
  const sale = storage.getItem(BEFORE_METHOD)
  if (sale && !storage.getItem(BEFORE_PAYMENTS)) storage.setItem(BEFORE_PAYMENTS, sale)
  storage.removeItem(BEFORE_METHOD)
}

/** The last payment is cancelled. */
export const dropMethodPromotions = () => putBack(BEFORE_PAYMENTS)

function putBack(key: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const sale = parseJson<SaleChange>(storage.getItem(key))
    if (!sale) return
    storage.removeItem(key)
    dispatch(updateSaleReducer(sale))
    await dispatch(spreadPaymentMethodAdjustments(null))
  }
}

export function forgetMethodPromotions(): void {
  for (const key of [BEFORE_METHOD, BEFORE_PAYMENTS]) storage.removeItem(key)
}
