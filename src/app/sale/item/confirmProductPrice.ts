/*
 * Checks a typed price and routes it by selectedProductListEditingIndex. With no line being
 * edited, the price stays in the state and confirmProduct goes on with the entry. With one, the
 * line must pass the service order check and checkLinePrice before a repriced copy replaces it in
 * productList, and wholesale prices are then applied to the new list.
 */
import type { AppState, AppThunk } from '@/core/store'
import { registerDiscountDenied } from '@/helper/Function/audit/registerSuspiciousAction'
import { formatNumber, parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { isPizzaItem, PIZZA_EDIT_REFUSED_MESSAGE } from '@/order/rules/isPizzaItem'
import { refuseServiceOrderItemChange } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import { checkItemLimits, getItemSurchargeForQuantity } from '@/payment/pricing/itemLimits'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  calculateGrantedDiscount,
  getMaxDiscountPercent,
  isDiscountWithinLimit,
  isItemDiscountOverLimit,
  raisesGrantedShare,
} from '@/sale/totals/discountLimit'
import { toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import { confirmProduct } from './confirmProduct'
import { refuseEntry } from './refuseEntry'
import { resetProduct } from './resetProduct'

/**
 * Exclusive, and compared with the price rounded to a whole number: 999,999.49 passes, while
 * 999,999.5 rounds to 1,000,000 and is refused.
 */
const PRICE_LIMIT = 1_000_000

/** Takes the price typed for the product being entered, or for the line being edited. */
export function confirmProductPrice(done?: () => unknown): AppThunk<Promise<void>> {
  const answer: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { productPrice, askQuantity, selectedProductListEditingIndex: index, productList } = getState().SceneSale
    const price = roundDecimals(parseNumber(productPrice), 2)
    if (price <= 0 || Math.round(price) >= PRICE_LIMIT) {
      const interactiveError = price <= 0 ? 'Informe o preço do produto' : 'Preço inválido para o produto'
      dispatch(updateSaleReducer({ interactiveError }))
      return
    }
    const line = index === null ? undefined : productList[index]
    if (!line || index === null) {
      done?.()
      await dispatch(confirmProduct(askQuantity))
      return
    }

    if (dispatch(refuseServiceOrderItemChange(line))) {
      // Read again after the dispatch, because the values taken at the start are older than the
      // refusal.
      const { interactiveError } = getState().SceneSale
      dispatch(refuseEntry(interactiveError, line.product_name))
      return
    }
    const refusal = checkLinePrice(getState(), line, index, price)
    if (refusal) {
      dispatch(refuseEntry(refusal, line.product_name))
      return
    }
    // Keeps the price from before the first manual edit: a line going from 10 to 8 and then to 9
    // still holds 10 here. A stored 0 counts as not set.
    const changedLine = {
      ...line,
      price,
      price_before_manual_edit: line.price_before_manual_edit || line.price,
    }
    dispatch(resetProduct())
    // Taken from the state as resetProduct left it. The Set below keeps an index from being listed
    // twice when the same line is edited again.
    const { alteredProductIndexList } = getState().SceneSale
    dispatch(
      updateSaleReducer({
        productList: productList.with(index, changedLine),
        alteredProductIndexList: [...new Set([...alteredProductIndexList, index])],
        selectedProductListIndex: null,
      }),
    )
    // Awaited before done, so the callback runs once the wholesale prices have been worked out
    // with the new price.
    await dispatch(applyWholesalePrices())
    done?.()
  }
  return runSaleCommand(answer, { joinAs: 'confirmProductPrice' })
}

/** Why the line cannot take the price, in the operator's words; a refused discount is kept for the store's owner. */
function checkLinePrice(state: AppState, line: SaleProduct, index: number, price: number): string | null {
  // The first reason found is the one returned: combo and pizza lines, then the general limits,
  // then promotions, and the discount rules last. Only the two discount limits register a denial.
  const { HelperSettings, SceneSale } = state
  if (isComboItem(line)) return 'Este item faz parte de um combo e não pode ser editado individualmente.'
  if (isPizzaItem(line)) return PIZZA_EDIT_REFUSED_MESSAGE
  const surcharge = getItemSurchargeForQuantity(line, line.quantity)
  const limitMessage = checkItemLimits(line.quantity, price, HelperSettings.general, surcharge)
  if (limitMessage) return limitMessage
  if (line.unit_promotion || line.total_promotion || line.promotion_applied || line.applied_promotions?.trim()) {
    return 'Este item está em promoção e o preço não pode ser alterado.'
  }
  // A total discount other than 0 takes precedence over the one per unit. With 2 off per unit and
  // 3 units the discount is 6, so a price of 1.50 (4.50 in all) is refused, while 2.00 just covers
  // it. Comparing cents keeps floating-point remainders out of the decision.
  const discount = line.total_discount || line.unit_discount * line.quantity
  if (toCents(discount) > toCents(price * line.quantity)) {
    return `Este item tem ${formatNumber(discount)} de desconto. Cancele o desconto antes de baixar o preço.`
  }

  const permissionUser = SceneSale.selectedProductEditingPermissionUser
  // Shared by both denials below. The limit counts as the user's only when a permission user has a
  // percentage above 0; a missing one becomes NaN, fails the comparison and gives 'store'.
  const denial = {
    product: line,
    limitPercent: getMaxDiscountPercent(HelperSettings, permissionUser),
    limitSource: Number(permissionUser?.max_discount_percent) > 0 ? 'user' : 'store',
    userSynchronizedAt: HelperSettings.synchronization.userSynchronizedAt,
  }
  if (isItemDiscountOverLimit(HelperSettings, line, { price }, {}, permissionUser)) {
    registerDiscountDenied('reducao-preco-item', { scope: 'item', ...denial })
    return 'Redução de preço maior que o desconto máximo permitido para este item.'
  }
  // The list as it would be after the edit, so that the document's limit is tested before anything
  // is stored.
  const repriced = SceneSale.productList.with(index, {
    ...line,
    price,
    price_before_manual_edit: line.price_before_manual_edit || line.price,
  })
  // A sale already over its limit can still take a price that does not raise the granted share;
  // only a rise is held against the limit.
  const isRaised = raisesGrantedShare(
    calculateGrantedDiscount(SceneSale.productList),
    calculateGrantedDiscount(repriced),
  )
  if (isRaised && !isDiscountWithinLimit(state, { productList: repriced, permissionUser })) {
    registerDiscountDenied('reducao-preco-percentual', { scope: 'document', ...denial })
    return 'Redução de preço excede o percentual máximo de desconto permitido.'
  }
  return null
}
