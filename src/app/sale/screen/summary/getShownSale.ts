/*
 * Works out the sale as it would be if the number being typed were already accepted. The status
 * picks a function from TYPED, the raw keys are parsed to a value, and the totals are counted
 * again from the lines that function returns. The result is a new object and the store is left
 * alone. createSelector keeps the last result, so an unchanged sale and comma setting give the
 * same object again.
 */
import { createSelector } from '@reduxjs/toolkit'
import type { AppState } from '@/core/store'
import { parseInputValue } from '@/core/valueGetter/rawInput'
import { withSaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { withItemDiscount } from '@/sale/engine/discount/itemDiscount'
import { withItemSurcharge } from '@/sale/engine/discount/itemSurcharge'
import { getSaleTotals } from '@/sale/state/getSaleTotals'
import { spreadSurcharge } from '@/sale/totals/applySaleSurcharge'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'

/** What the lines become by a number that is typed in these statuses. */
const TYPED: { [Status in is.SaleStatus]?: (sale: SceneSaleState, value: number) => SaleProduct[] } = {
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE]: withItemDiscount,
  [is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE]: withItemSurcharge,
  [is.STATUS_WAITING_SALE_DISCOUNT]: withSaleDiscount,
  // Unlike the three above, spreadSurcharge does not take the whole sale, so its lines, the kind
  // of value and the delivery fee mode are picked out here.
  [is.STATUS_WAITING_SALE_SURCHARGE]: ({ productList, typeOfValueEntered: type, deliveryFeeMode }, value) =>
    spreadSurcharge(productList, { value, type, isDeliveryFee: deliveryFeeMode }),
}

/** The sale with the discount or surcharge that is being typed: the sale itself changes at Enter. */
export const getShownSale = createSelector(
  [(state: AppState) => state.SceneSale, (state: AppState) => state.HelperSettings.general.useCommaForCents],
  (sale, useComma): SceneSaleState => {
    const adjust = sale.saleStatus && TYPED[sale.saleStatus]
    // Before the first key there is nothing to preview, and a discount given earlier still counts.
    if (!adjust || !sale.interactiveHumanIn) return sale
    const { value } = parseInputValue(sale.interactiveHumanIn, { useComma })
    // The recounted fields come last, so they win over the stored ones.
    return { ...sale, ...getSaleTotals({ ...sale, productList: adjust(sale, value) }) }
  },
)
