import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { parseJson } from '@/helper/Function/json'
// biome-ignore lint/suspicious/noImportCycles: a command's end prices the lines anew, which is a command too
import { applyPriceListsToSale } from '@/payment/customer/loyaltyPrices'
import { getSalePriceListIds } from '@/payment/pricing/priceLists'
import { applyVipPrices } from '@/payment/pricing/vipPrices'
import { forgetMethodPromotions, leavePaymentMethod } from '@/sale/engine/promotion/methodPromotions'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { spreadPaymentMethodAdjustments } from '@/sale/totals/paymentMethodAdjustment'
import type { SceneSaleState } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'

/**
 * The sale as it was before the benefits of paying: wholesale, club and promotion prices. It is kept exactly as long as
 * the lines carry them, so that they are given once and taken back whole.
 */
const SALE_BEFORE_PAYMENT = 'saleStateBeforePromotions'

/** What paying brings to a sale, on its lines and beside them. */
type Benefits = Pick<
  SceneSaleState,
  | 'productList'
  | 'promotionApplyedIds'
  | 'promotionSumary'
  | 'returnableProductList'
  | 'cresceVendasPromotions'
  | 'customerFidelity'
>

interface KeptSale extends Benefits {
  saleKey: string
  pricedFor: string
}

/** The customer as far as he has prices of his own. */
const describeCustomer = (sale: SceneSaleState) =>
  String([getSalePriceListIds(sale), sale.vipCustomer, sale.fidelityParticipant])

/** What was kept of this sale. A command that outlived its sale may have kept another one: that counts as nothing. */
function readKeptSale(): AppThunk<KeptSale | null> {
  return (_dispatch, getState) => {
    const kept = parseJson<KeptSale>(storage.getItem(SALE_BEFORE_PAYMENT))
    return kept?.productList && kept.saleKey === getState().SceneSale.saleKey ? kept : null
  }
}

export function isSaleKept(): AppThunk<boolean> {
  return dispatch => dispatch(readKeptSale()) !== null
}

/** Whether a customer identified at the payment has other prices or promotions than its lines. What was paid already keeps them. */
export function hasOtherPrices(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const kept = dispatch(readKeptSale())
    return kept !== null && sale.paymentList.length === 0 && kept.pricedFor !== describeCustomer(sale)
  }
}

export function keepSaleBeforePromotions(): AppThunk<void> {
  return (_dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const kept: KeptSale = {
      saleKey: sale.saleKey,
      pricedFor: describeCustomer(sale),
      productList: sale.productList,
      promotionApplyedIds: sale.promotionApplyedIds,
      promotionSumary: sale.promotionSumary,
      returnableProductList: sale.returnableProductList,
      cresceVendasPromotions: sale.cresceVendasPromotions,
      customerFidelity: sale.customerFidelity,
    }
    storage.setItem(SALE_BEFORE_PAYMENT, JSON.stringify(kept))
  }
}

/** Takes the benefits of paying off the items; what recorded payments earned stays. */
export function leavePaymentPhase(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const kept = dispatch(readKeptSale())
    storage.removeItem(SALE_BEFORE_PAYMENT)
    await dispatch(leavePaymentMethod())
    forgetMethodPromotions()
    // A sale discount or a voucher leads to the methods without the benefits of paying.
    if (!kept) return
    const { saleKey: _, pricedFor, ...sale } = kept
    const { promotionSumary } = sale
    const { paymentList } = getState().SceneSale
    const earned = paymentList.flatMap(payment => payment.paymentmethod_adjustment_line ?? [])
    dispatch(
      updateSaleReducer({
        ...sale,
        promotionSumary: { ...promotionSumary, [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: earned },
      }),
    )
    // A customer identified since keeps his prices. Otherwise a line that was loaded at another price stays at that one.
    if (pricedFor !== describeCustomer(getState().SceneSale)) await dispatch(applyPriceListsToSale())
    await dispatch(spreadPaymentMethodAdjustments(null))
    dispatch(applyVipPrices())
  }
}

/** The sale has ended. */
export function forgetSaleBeforePromotions(): void {
  storage.removeItem(SALE_BEFORE_PAYMENT)
  forgetMethodPromotions()
}

/**
 * However the sale came to its items, nothing else may stay on them: neither the benefits of a payment phase, nor the
 * quantity and code of an entry that a power cut ended halfway.
 */
export function settleItemEntry(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { saleStatus, product } = getState().SceneSale
    if (saleStatus !== STATUS_WAITING_PRODUCT) return
    if (product) dispatch(resetProduct())
    await dispatch(leavePaymentPhase())
  }
}
