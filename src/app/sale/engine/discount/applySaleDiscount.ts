import type { AppThunk } from '@/core/store'
import { registerDiscountDenied } from '@/helper/Function/audit/registerSuspiciousAction'
import { roundDecimals } from '@/helper/Function/numbers'
import { refuseSaleAdjustmentWithServiceOrder } from '@/order/rules/refuseSaleAdjustmentWithServiceOrder'
import { applyDocumentDiscount } from '@/payment/pricing/applyDocumentDiscount'
import { sumKeptDiscounts } from '@/payment/pricing/keptDiscounts'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Gives the whole sale a discount in reais or percent, in place of the one before. */
export function applySaleDiscount(value: number, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(setInteractiveHuman(''))
    if (dispatch(refuseSaleAdjustmentWithServiceOrder())) return
    const { totalItems, productList, typeOfValueEntered } = getState().SceneSale
    const base = roundDecimals(totalItems - sumKeptDiscounts(productList), 2)
    const discount = typeOfValueEntered === 'percent' ? roundDecimals((base * value) / 100, 2) : value
    if (discount > base) {
      registerDiscountDenied('maior-que-total-venda', { scope: 'document', attemptedValue: discount })
      dispatch(updateSaleReducer({ interactiveError: 'Desconto maior que o valor total' }))
      return
    }
    await dispatch(applyDocumentDiscount(discount, false, false, [], done))
  }
}
