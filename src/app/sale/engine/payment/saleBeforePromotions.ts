import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { parseJson } from '@/helper/Function/json'
// biome-ignore lint/suspicious/noImportCycles: a command's end prices the lines anew, which is a command too
import { applyPriceListsToSale } from '@/payment/customer/loyaltyPrices'
import { getSalePriceListIds } from '@/payment/pricing/priceLists'
import { applyVipPrices } from '@/payment/pricing/vipPrices'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { spreadPaymentMethodAdjustments } from '@/sale/totals/paymentMethodAdjustment'
import { toCents } from '@/sale/totals/splitCents'
import type { SceneSaleState } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'

/**
 * The sale as it was before the benefits of paying: wholesale, club and promotion prices. It is kept exactly as long as
 * the lines carry them, so that they are given once and taken back whole.
 */
export const SALE_BEFORE_PAYMENT = 'saleStateBeforePromotions'
/** The same, before what the chosen payment method brought. */
export const SALE_BEFORE_METHOD = 'saleStateBeforePromotions2'
export type SaleBeforePromotionsKey = typeof SALE_BEFORE_PAYMENT | typeof SALE_BEFORE_METHOD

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

/** Names the sale whose benefits of paying are being worked out. */
const PRICING_KEY = 'salePricedForPayment'

interface KeptSale extends Benefits {
  /** Its `saleKey`, stored under the name that it used to have. */
  verantisSessionKey: string
  /** By which its lines are priced. */
  priceListIds: string[]
  /** The number of a member who has left while what he paid held what he was given. */
  formerMember?: string
}

/** What was kept of this sale. A command that outlived its sale may have kept another one: that counts as nothing. */
function readKeptSale(key: SaleBeforePromotionsKey): AppThunk<KeptSale | null> {
  return (_dispatch, getState) => {
    const kept = parseJson<KeptSale>(storage.getItem(key))
    return kept?.productList && kept.verantisSessionKey === getState().SceneSale.saleKey ? kept : null
  }
}

export function isSaleKept(key: SaleBeforePromotionsKey): AppThunk<boolean> {
  return dispatch => dispatch(readKeptSale(key)) !== null
}

/** Whether the chosen method has brought promotions, and not only a discount or surcharge of its own. */
export function hasMethodPromotions(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const kept = dispatch(readKeptSale(SALE_BEFORE_METHOD))
    return kept !== null && getState().SceneSale.promotionApplyedIds.length > kept.promotionApplyedIds.length
  }
}

/** Whether a customer identified at the payment got a VIP price on a line that a promotion had lowered already. */
export function hasVipPriceOverPromotion(): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { vipCustomer, productList } = getState().SceneSale
    const kept = vipCustomer ? dispatch(readKeptSale(SALE_BEFORE_PAYMENT)) : null
    return productList.some((line, index) => {
      const before = kept?.productList[index]
      if (!before || before.total_vip_discount || !line.total_vip_discount) return false
      const promotion = toCents(line.total_promotion) - toCents(line.total_vip_discount)
      return (
        promotion > toCents(before.total_promotion) || (line.promotion_applied ?? 0) > (before.promotion_applied ?? 0)
      )
    })
  }
}

export function keepSaleBeforePromotions(key: SaleBeforePromotionsKey): AppThunk<void> {
  return (_dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const kept: KeptSale = {
      verantisSessionKey: sale.saleKey,
      priceListIds: getSalePriceListIds(sale),
      productList: sale.productList,
      promotionApplyedIds: sale.promotionApplyedIds,
      promotionSumary: sale.promotionSumary,
      returnableProductList: sale.returnableProductList,
      cresceVendasPromotions: sale.cresceVendasPromotions,
      customerFidelity: sale.customerFidelity,
    }
    storage.setItem(key, JSON.stringify(kept))
  }
}

/** Somebody else buys now. What was paid with a member's benefits keeps them, until it is paid back. */
export function noteFormerMember({ customerCpfCnpj }: SceneSaleState): AppThunk<void> {
  return dispatch => {
    const kept = dispatch(readKeptSale(SALE_BEFORE_PAYMENT))
    if (!kept || kept.formerMember !== undefined) return
    storage.setItem(SALE_BEFORE_PAYMENT, JSON.stringify({ ...kept, formerMember: customerCpfCnpj ?? '' }))
  }
}

/** The member whose benefits the sale still has; he may have none but his prices, and no number. */
export function getFormerMember(): AppThunk<string | undefined> {
  return dispatch => dispatch(readKeptSale(SALE_BEFORE_PAYMENT))?.formerMember
}

/** Brings the kept sale back, once; false when none was kept. */
export function restoreSaleBeforePromotions(key: SaleBeforePromotionsKey): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const kept = dispatch(readKeptSale(key))
    storage.removeItem(key)
    if (!kept) return false
    const { verantisSessionKey: _key, priceListIds, formerMember: _left, ...sale } = kept
    dispatch(updateSaleReducer(sale))
    // A customer identified since keeps his prices. Otherwise a line that was loaded at another price stays at that one.
    const isPricedAnew = String(priceListIds) !== String(getSalePriceListIds(getState().SceneSale))
    if (isPricedAnew) await dispatch(applyPriceListsToSale())
    return true
  }
}

/** Takes the benefits of paying off the items; what recorded payments earned stays. */
export function leavePaymentPhase(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // A sale discount or a voucher leads to the methods without the benefits of paying: then only the method's are there.
    const isRestored =
      (await dispatch(restoreSaleBeforePromotions(SALE_BEFORE_PAYMENT))) ||
      (await dispatch(restoreSaleBeforePromotions(SALE_BEFORE_METHOD)))
    storage.removeItem(SALE_BEFORE_METHOD)
    if (!isRestored) return
    const { promotionSumary, paymentList } = getState().SceneSale
    const earned = paymentList.flatMap(payment => payment.paymentmethod_adjustment_line ?? [])
    dispatch(
      updateSaleReducer({
        paymentMethodAdjustment: null,
        promotionSumary: { ...promotionSumary, [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: earned },
      }),
    )
    await dispatch(spreadPaymentMethodAdjustments(null))
    await dispatch(applyVipPrices())
  }
}

/** Runs the work that puts the benefits of paying on the lines, and remembers until its end that they are incomplete. */
export function priceForPayment(work: AppThunk<Promise<void>>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { saleKey } = getState().SceneSale
    storage.setItem(PRICING_KEY, saleKey)
    try {
      await dispatch(work)
    } finally {
      // The next sale may be on its way by now.
      if (storage.getItem(PRICING_KEY) === saleKey) storage.removeItem(PRICING_KEY)
    }
  }
}

/** After a power cut in the middle of that: the next way to the payment gives all of them. */
export function dropIncompleteBenefits(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isIncomplete = storage.getItem(PRICING_KEY) === getState().SceneSale.saleKey
    storage.removeItem(PRICING_KEY)
    if (isIncomplete) await dispatch(leavePaymentPhase())
  }
}

/** The sale has ended. */
export function forgetSaleBeforePromotions(): void {
  for (const key of [SALE_BEFORE_PAYMENT, SALE_BEFORE_METHOD, PRICING_KEY]) storage.removeItem(key)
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
    const isKept = dispatch(isSaleKept(SALE_BEFORE_PAYMENT)) || dispatch(isSaleKept(SALE_BEFORE_METHOD))
    if (isKept) await dispatch(leavePaymentPhase())
  }
}
