/*
 * Gives the chosen line, or the whole combo that it belongs to, a discount typed by the operator.
 * The amount is turned into reais and held against what the line can bear, then passes two gates:
 * the permission to give discounts, and the limit of the user who granted it. Above that limit, a
 * user with a higher one may release it, and the same grant runs again without the check. Both
 * gates answer later through callbacks, so the grant finds its line by uuid in the state of that
 * moment. The lines stay as they are until the grant writes them.
 */
import { askDiscountLimitPermission, askPermission } from '@/core/permission/askPermission'
import type { AppState, AppThunk } from '@/core/store'
import {
  type DiscountDenial,
  registerDiscountDenied,
  registerSuspiciousAction,
} from '@/helper/Function/audit/registerSuspiciousAction'
import { formatNumber } from '@/helper/Function/numbers'
import { refuseServiceOrderItemChange } from '@/order/rules/serviceOrderLines'
import { getComboGroupIndexes, isComboGroupingModel, isComboItem } from '@/payment/pricing/comboLines'
import { getOperatorDiscount } from '@/payment/pricing/keptDiscounts'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  calculateGrantedDiscount,
  getMaxDiscountPercent,
  isDiscountWithinLimit,
  isItemDiscountOverLimit,
  raisesGrantedShare,
} from '@/sale/totals/discountLimit'
import { splitWithinCaps, toCents } from '@/sale/totals/splitCents'
import type { UserRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SaleChange, SceneSaleState } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT, STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION } from '@/type/sale'
import {
  applyComboGroupDiscount,
  type DiscountCap,
  getComboGroupDiscountCap,
  getItemDiscountCap,
  toReais,
} from './discountCaps'

/**
 * Both ways of choosing are cleared together. findSelectedIndex prefers the uuid, so one left
 * behind would win over the next index chosen.
 */
const NO_SELECTION = {
  selectedProductListIndex: null,
  selectedProductInternalUuid: null,
} satisfies Partial<SceneSaleState>

/**
 * A uuid that matches no line gives -1, even when an index is set as well. Reading the list at -1
 * yields undefined, which callers take as no line.
 */
function findSelectedIndex(sale: SceneSaleState): number {
  const { productList, selectedProductInternalUuid, selectedProductListIndex } = sale
  return selectedProductInternalUuid
    ? productList.findIndex(line => line.internal_uuid === selectedProductInternalUuid)
    : (selectedProductListIndex ?? -1)
}

/** The lines on which a discount of this one lies: those of its combo, else itself. */
function getDiscountIndexes(productList: readonly SaleProduct[], index: number): number[] {
  // The group is empty for a line outside a combo, and the line then stands for itself.
  const group = getComboGroupIndexes(productList, index)
  return group.length > 0 ? group : [index]
}

/** What a typed value takes off the line, or its combo, and the most that it may. */
function measureDiscount(sale: SceneSaleState, line: SaleProduct, value: number) {
  const { productList } = sale
  const comboCap = isComboItem(line)
    ? getComboGroupDiscountCap(productList, getDiscountIndexes(productList, productList.indexOf(line)))
    : null
  // The base is what a typed percentage is taken of. For a combo it is the net of the group,
  // converted from cents: 3000 gives 30, and 10 % of that is 3. A plain line uses its gross value,
  // before any promotion, so 10 % of a line of 100 is 10 even if a promotion has left only 5, and
  // the cap then refuses it.
  const base = comboCap ? comboCap.netCents / 100 : line.price * line.quantity
  return { discount: toReais(sale, value, base), cap: comboCap ?? getItemDiscountCap(line) }
}

/** The lines with a discount for the selected one, as far as it can bear that. */
export function withItemDiscount(sale: SceneSaleState, value: number): SaleProduct[] {
  // Only computes: nothing is dispatched, no permission is asked and no refusal is shown. Without
  // a chosen line, the same list comes back.
  const index = findSelectedIndex(sale)
  const line = sale.productList[index]
  return line ? spreadDiscount(sale.productList, index, measureDiscount(sale, line, value).discount) : sale.productList
}

/**
 * Gives the selected line, or its combo, an operator discount; without a value, it keeps the one that stands on it, and
 * so it does until the new one is granted.
 */
export function applyItemDiscount(value: number | null, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  // The checks run from those that need no amount to those that do, and permission is asked last.
  // The done callback runs only after a discount has been granted and written, not when the entry
  // is left, refused or set to zero.
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const { productList } = sale
    const index = findSelectedIndex(sale)
    const line = productList[index]
    dispatch(setInteractiveHuman(''))
    // With a null value the lines are not touched, so an earlier discount survives. The same exit
    // serves a missing line, with an error text in that case.
    if (!line || value === null) {
      dispatch(leaveEntry(line ? '' : 'Produto não encontrado', NO_SELECTION))
      return
    }
    const isCombo = isComboItem(line)
    // A line of a combo takes a discount only if the settings group combos, since it then lies on
    // the whole group.
    if (isCombo && !isComboGroupingModel(settings.general)) {
      registerDiscountDenied('combo', { scope: 'item', product: line })
      dispatch(leaveEntry('Este item faz parte de um combo e não pode receber desconto individual.'))
      return
    }
    if (dispatch(refuseServiceOrderItemChange(line, STATUS_WAITING_PRODUCT))) return

    // Zero takes the operator's part off at once, without asking for permission.
    if (value <= 0) {
      const without = spreadDiscount(productList, index, 0)
      dispatch(updateSaleReducer({ productList: without, ...NO_SELECTION, saleStatus: STATUS_WAITING_PRODUCT }))
      return
    }

    const { discount, cap } = measureDiscount(sale, line, value)
    // Compared in cents, so that reaching the cap exactly still passes. A line of 100 with a
    // promotion of 95 has a cap of 500: 5,00 is accepted, and 5,01, being 501, is refused.
    if (toCents(discount) > cap.maxDiscountCents) {
      // The line stays chosen: the operator types a smaller one.
      dispatch(refuseAboveCap(line, discount, cap))
      return
    }

    // The selection is kept while permission is pending, because cancelItemDiscountEntry reads it
    // when permission is denied. It is cleared once the discount is written.
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    dispatch(
      askPermission(
        'can_apply_discount_item',
        user => dispatch(grantDiscount({ lineUuid: line.internal_uuid, discount, done }, user, false)),
        () => dispatch(cancelItemDiscountEntry()),
      ),
    )
  }
}

/**
 * The promotion decides both the reason that is registered and the text shown, and only the text
 * for a promotion names the amount still possible. Status and selection are not part of the
 * change.
 */
function refuseAboveCap(
  product: SaleProduct,
  attemptedValue: number,
  { hasPromotion, maxDiscount }: DiscountCap,
): AppThunk {
  return dispatch => {
    registerDiscountDenied(hasPromotion ? 'promocao' : 'maior-que-total-item', {
      scope: 'item',
      product,
      attemptedValue,
    })
    const interactiveError = hasPromotion
      ? `Com a promoção já aplicada, o desconto máximo deste item é ${formatNumber(maxDiscount)}`
      : `Desconto maior que o valor total do ${isComboItem(product) ? 'combo' : 'item'}`
    dispatch(updateSaleReducer({ interactiveError }))
  }
}

/**
 * The fields come last and so can override the status or the text. The selection stays unless the
 * caller passes NO_SELECTION.
 */
function leaveEntry(interactiveError: string, fields: SaleChange = {}): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, interactiveError, ...fields })
}

/**
 * Carries the request across the permission dialogs. The amount is already converted, so a later
 * change of the typing mode cannot alter it, and the uuid still finds the line if its position has
 * moved.
 */
interface WantedDiscount {
  lineUuid: string
  /** In reais. */
  discount: number
  done: () => unknown
}

/**
 * The scope tells whether the line alone or the whole sale passes the limit. Only the latter has a
 * percentage to report, hence the null.
 */
interface Excess {
  reason: DiscountDenial
  scope: 'item' | 'document'
  text: string
  attemptedPercent: number | null
}

/** Puts the discount on the lines, if the limit of who grants it allows that; else asks for somebody with a higher one. */
function grantDiscount(wanted: WantedDiscount, user: UserRecord, isReleased: boolean): AppThunk<Promise<void>> {
  // The state is read again because time may have passed while permission was asked. If the line
  // has gone meanwhile, nothing is written and done is not called.
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const index = sale.productList.findIndex(line => line.internal_uuid === wanted.lineUuid)
    const line = sale.productList[index]
    if (!line) return
    const discounted = spreadDiscount(sale.productList, index, wanted.discount)

    // A release skips the check, which is also what ends the recursion: the second run cannot ask
    // again. With a limit of 10 %, 10,01 off 100 asks in the first run and is written in the
    // second.
    const excess = isReleased ? null : findExcess(getState(), line, wanted, user)
    if (excess) {
      // Runs if nobody releases the discount, and changes no line. A missing limit of the user
      // becomes 0 or NaN through Number, neither of which is above 0, so the limit is then
      // registered as the store's.
      const refuse = async () => {
        registerDiscountDenied(excess.reason, {
          scope: excess.scope,
          product: line,
          attemptedValue: wanted.discount,
          limitPercent: getMaxDiscountPercent(settings, user),
          limitSource: Number(user.max_discount_percent) > 0 ? 'user' : 'store',
          userSynchronizedAt: settings.synchronization.userSynchronizedAt,
        })
        dispatch(updateSaleReducer({ interactiveError: excess.text }))
      }
      await dispatch(
        askDiscountLimitPermission({
          permissionType: 'can_apply_discount_item',
          currentPercent: getMaxDiscountPercent(settings, user),
          attemptedPercent: excess.attemptedPercent,
          limitOf: candidate => getMaxDiscountPercent(settings, candidate),
          success: releasedBy => dispatch(grantDiscount(wanted, releasedBy, true)),
          fail: refuse,
        }),
      )
      // This run ends here in either case: a release writes the lines through its own call of
      // grantDiscount.
      return
    }
    // Registers the line as it will be, discount included. After a release, the user named is the
    // one who released it, not the one who first gave permission.
    registerSuspiciousAction('apply-discount-item', {
      product: discounted[index],
      value: wanted.discount,
      iduserpermission: user.iduser,
      ...(isReleased && { releasedAboveLimit: true }),
    })
    dispatch(updateSaleReducer({ productList: discounted, ...NO_SELECTION }))
    wanted.done()
  }
}

/** The lines with the operator's discount: on the line, or over its whole combo. */
function spreadDiscount(productList: readonly SaleProduct[], index: number, discount: number): SaleProduct[] {
  // A single line is treated as a group of one, so both cases share the same path. The amount is
  // split in cents under the cap of each line: 3,00 over lines that can bear 20 and 10 becomes 2
  // and 1. An amount of 0 leaves no operator discount.
  const indexes = getDiscountIndexes(productList, index)
  const { capsCents } = getComboGroupDiscountCap(productList, indexes)
  return applyComboGroupDiscount(productList, indexes, splitWithinCaps(toCents(discount), capsCents))
}

/** Why the discount needs a user with a higher limit. One that gives no more than the last needs nobody. */
function findExcess(state: AppState, line: SaleProduct, { discount }: WantedDiscount, user: UserRecord): Excess | null {
  // A price lowered by hand has already given something away, so such a line is measured on its
  // own first. The quantity must be above zero because perUnit divides by it.
  const hasManualPrice = !isComboItem(line) && Boolean(line.price_before_manual_edit) && line.quantity > 0
  const perUnit = (total: number) => ({ unitDiscount: total / line.quantity })
  if (
    hasManualPrice &&
    isItemDiscountOverLimit(state.HelperSettings, line, perUnit(discount), perUnit(getOperatorDiscount(line)), user)
  ) {
    return {
      reason: 'limite-item-reduzido',
      scope: 'item',
      text: 'Com a redução de preço já feita neste item, este desconto passa do máximo permitido.',
      attemptedPercent: null,
    }
  }
  const { productList } = state.SceneSale
  // The search is by identity, so the line must come from this same state. That holds because
  // grantDiscount reads the sale and calls this without awaiting anything in between.
  const index = productList.indexOf(line)
  const discounted = spreadDiscount(productList, index, discount)
  const granted = calculateGrantedDiscount(discounted)
  const grantedBefore = calculateGrantedDiscount(productList)
  const isWithin = isDiscountWithinLimit(state, { productList: discounted, permissionUser: user })
  // Being above the limit is not enough: the share must also grow. A sale already beyond it can
  // therefore have a discount lowered without a new release.
  if (isWithin || !raisesGrantedShare(grantedBefore, granted)) return null
  // For 10,01 off a sale of 100 this is 1001 / 10000 * 100 = 10.01.
  return {
    reason: 'limite-percentual',
    scope: 'document',
    text: 'Desconto excede o percentual máximo permitido.',
    attemptedPercent: (granted.grantedCents / granted.referenceGrossCents) * 100,
  }
}

/** Back to choosing the line, which keeps what it was granted. */
export function cancelItemDiscountEntry(): AppThunk<Promise<void>> {
  // Serves both a denied permission and an operator who gives up. If no line is chosen, the check
  // for a service order is skipped and the status still goes back to the selection.
  return async (dispatch, getState) => {
    const { productList, ...sale } = getState().SceneSale
    const index = findSelectedIndex({ productList, ...sale })
    const line = productList[index]
    if (line && dispatch(refuseServiceOrderItemChange(line))) return
    dispatch(setInteractiveHuman(''))
    // The cart's choice comes before that of keys: it must not outlast its own entry.
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
        selectedProductInternalUuid: null,
      }),
    )
  }
}
