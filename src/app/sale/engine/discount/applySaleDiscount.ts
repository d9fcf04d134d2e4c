/*
 * Puts a discount on the whole sale, either as a calculation on the lines or as a command that
 * applies it. Both convert the typed value on the same base, which keeps their amounts equal.
 */
import type { AppThunk } from '@/core/store'
import { registerDiscountDenied } from '@/helper/Function/audit/registerSuspiciousAction'
import { roundDecimals } from '@/helper/Function/numbers'
import { refuseSaleAdjustmentWithServiceOrder } from '@/order/rules/refuseSaleAdjustmentWithServiceOrder'
import { applyDocumentDiscount } from '@/payment/pricing/applyDocumentDiscount'
import { sumKeptDiscounts } from '@/payment/pricing/keptDiscounts'
import { spreadDocumentDiscount } from '@/payment/pricing/spreadDocumentDiscount'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { toReais } from './discountCaps'

/**
 * Kept discounts are outside the base: items of 100.00 with 10.00 kept leave 90.00, so 10 percent
 * gives 9.00.
 */
const getDiscountBase = ({ totalItems, productList }: SceneSaleState) =>
  roundDecimals(totalItems - sumKeptDiscounts(productList), 2)

/** The lines with a discount on the whole sale, as far as they can bear it. */
export function withSaleDiscount(sale: SceneSaleState, typed: number): SaleProduct[] {
  const value = toReais(sale, typed, getDiscountBase(sale))
  // Replaces the current sale discount instead of adding to it; when no spread comes back, the
  // lines stay unchanged.
  const spread = spreadDocumentDiscount({ ...sale, value, addToCurrent: false, idproducts: [] })
  return spread?.productList ?? sale.productList
}

/** Gives the whole sale a discount in reais or percent, in place of the one before. */
export function applySaleDiscount(value: number, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(setInteractiveHuman(''))
    if (dispatch(refuseSaleAdjustmentWithServiceOrder())) return
    const { SceneSale: sale } = getState()
    const base = getDiscountBase(sale)
    const discount = toReais(sale, value, base)
    // A discount equal to the base is allowed. On 90.00, 101 percent makes 90.90 and is refused
    // and registered.
    if (discount > base) {
      registerDiscountDenied('maior-que-total-venda', { scope: 'document', attemptedValue: discount })
      dispatch(updateSaleReducer({ interactiveError: 'Desconto maior que o valor total' }))
      return
    }
    // The callback runs done only if the discount was applied.
    await dispatch(applyDocumentDiscount(discount, false, false, [], ({ applied }) => applied && done()))
  }
}
