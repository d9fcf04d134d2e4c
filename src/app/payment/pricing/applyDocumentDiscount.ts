/*
 * Spreads a discount over the sale's lines, checks the result against the user's limits and only
 * then writes the new lines to the sale. Permission comes first, then the spread, then the limit
 * check. A discount over the limit asks for a user with a higher one, and his release runs the
 * whole action again under his name. The outcome reaches the caller through `done`. With
 * skipPermission the permission, the limit check, the audit entry and the change of sale status
 * all fall away.
 */
import { askDiscountLimitPermission, askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import {
  type DiscountDenial,
  registerDiscountDenied,
  registerSuspiciousAction,
} from '@/helper/Function/audit/registerSuspiciousAction'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { refuseSaleAdjustmentWithServiceOrder } from '@/order/rules/refuseSaleAdjustmentWithServiceOrder'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  calculateGrantedDiscount,
  getMaxDiscountPercent,
  isDiscountWithinLimit,
  isItemDiscountOverLimit,
  raisesGrantedShare,
} from '@/sale/totals/discountLimit'
import type { UserRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import { STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_SALE_DISCOUNT } from '@/type/sale'
import { getOperatorDiscount } from './keptDiscounts'
import { type SpreadDiscount, spreadDocumentDiscount } from './spreadDocumentDiscount'

export type DiscountResult =
  | { applied: true }
  | {
      applied: false
      reason: 'OS_CARREGADA' | 'SEM_ITENS' | 'FILTRO_SEM_ITENS' | 'TETO_DO_DESCONTO' | 'TETO_DO_ITEM_REDUZIDO'
    }

/** Gives the whole sale a discount, spread over its lines in cents; `done` hears whether it was given. */
export function applyDocumentDiscount(
  value: number,
  skipPermission = false,
  addToCurrentDiscounts = false,
  idproductFilter: readonly string[] = [],
  done: (result: DiscountResult) => unknown = () => {},
  permissionUser: Partial<UserRecord> | null = null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // A loaded service order blocks the discount even with skipPermission, which merely leaves out
    // the notice to the operator.
    if (getState().SceneSale.serviceOrder) {
      if (!skipPermission) dispatch(refuseSaleAdjustmentWithServiceOrder())
      await done({ applied: false, reason: 'OS_CARREGADA' })
      return
    }

    // Reads the sale afresh, because it may have changed while the permission was being asked for.
    const apply = async (user: Partial<UserRecord> | null) => {
      const { SceneSale: sale } = getState()
      const spread = spreadDocumentDiscount({
        ...sale,
        value,
        addToCurrent: addToCurrentDiscounts,
        idproducts: idproductFilter,
      })
      // No spread means no line could take the discount; the reason tells an unmatched product
      // filter from a sale without usable lines.
      if (!spread) {
        dispatch(setInteractiveHuman(''))
        await done({ applied: false, reason: idproductFilter.length > 0 ? 'FILTRO_SEM_ITENS' : 'SEM_ITENS' })
        return
      }
      if (!skipPermission) {
        const excess = dispatch(findExcess(spread, user))
        if (excess) {
          const refuse = () => {
            dispatch(refuseDiscount(excess, user))
            return done({ applied: false, reason: excess.product ? 'TETO_DO_ITEM_REDUZIDO' : 'TETO_DO_DESCONTO' })
          }
          // The releasing user arrives as permissionUser, so the second run skips the permission
          // question but still measures the discount against his own limit. If that is too low as
          // well, the question comes up again.
          const release = (releasedBy: UserRecord) =>
            dispatch(
              applyDocumentDiscount(value, skipPermission, addToCurrentDiscounts, idproductFilter, done, releasedBy),
            )
          await dispatch(askForHigherLimit(excess, user, release, refuse))
          return
        }
        // The audit gets currency units, not cents: 1250 becomes 12.5. When adding to current
        // discounts or filtering products, it records just the part added now, otherwise the
        // total.
        registerSuspiciousAction('apply-discount-document', {
          value: (addToCurrentDiscounts || idproductFilter.length > 0 ? spread.addedCents : spread.totalCents) / 100,
          iduserpermission: user?.iduser ?? null,
          ...(permissionUser && { releasedAboveLimit: true }),
        })
      }
      dispatch(setInteractiveHuman(''))
      dispatch(
        updateSaleReducer({
          productList: spread.productList,
          ...(!skipPermission && { saleStatus: STATUS_WAITING_PAYMENT_METHOD }),
        }),
      )
      await done({ applied: true })
    }

    // The permission question is not awaited, so the returned promise may settle before the
    // discount is decided. Callers that need the outcome must use `done`.
    if (skipPermission || permissionUser) await apply(permissionUser ?? getLoggedUser())
    else dispatch(askPermission('can_apply_discount_document', apply))
  }
}

/** Why a discount needs a user with a higher limit. */
interface Excess {
  denial: DiscountDenial
  text: string
  /**
   * Null when a single line is over its limit, as there is then no percentage of the whole sale to
   * report.
   */
  attemptedPercent: number | null
  product?: SaleProduct
}

/** A discount that does not raise what operators gave away needs no permission, even above the limit. */
function findExcess({ productList }: SpreadDiscount, user: Partial<UserRecord> | null): AppThunk<Excess | null> {
  return (_dispatch, getState) => {
    const state = getState()
    const before = calculateGrantedDiscount(state.SceneSale.productList)
    const after = calculateGrantedDiscount(productList)
    // The limit on the whole sale is checked before the single lines, so a discount that breaks
    // both is reported with its percentage: 1500 granted cents on 10000 gross give 15.
    if (raisesGrantedShare(before, after) && !isDiscountWithinLimit(state, { productList, permissionUser: user })) {
      return {
        denial: 'limite-percentual',
        text: 'Desconto excede o percentual máximo permitido.',
        attemptedPercent: (after.grantedCents / after.referenceGrossCents) * 100,
      }
    }
    // Lines are paired with their old state by position, so the spread has to keep the order of
    // the sale's list. Cancelled lines and those without an earlier manual price edit are passed
    // over.
    const product = productList.find((line, index) => {
      const old = state.SceneSale.productList[index]
      if (line.cancelled || !line.price_before_manual_edit || !old) return false
      // Compares per unit, so the quantity does not distort the limit: a discount of 6 on 3 units
      // counts as 2.
      const perUnit = (each: SaleProduct) => ({ unitDiscount: getOperatorDiscount(each) / each.quantity })
      return isItemDiscountOverLimit(state.HelperSettings, old, perUnit(line), perUnit(old), user)
    })
    return product
      ? {
          denial: 'limite-item-reduzido',
          text: 'Um item da venda já teve o preço reduzido e não comporta a parte dele no desconto.',
          attemptedPercent: null,
          product,
        }
      : null
  }
}

function askForHigherLimit(
  { attemptedPercent }: Excess,
  user: Partial<UserRecord> | null,
  success: (user: UserRecord) => unknown,
  fail: () => unknown,
): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    return dispatch(
      askDiscountLimitPermission({
        permissionType: 'can_apply_discount_document',
        currentPercent: getMaxDiscountPercent(settings, user),
        attemptedPercent,
        // Measures each candidate by the same rule as the current user, with the settings read
        // when the question was opened.
        limitOf: candidate => getMaxDiscountPercent(settings, candidate),
        success,
        fail,
      }),
    )
  }
}

function refuseDiscount(excess: Excess, user: Partial<UserRecord> | null): AppThunk<void> {
  return (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    registerDiscountDenied(excess.denial, {
      scope: excess.product ? 'item' : 'document',
      ...(excess.product ? { product: excess.product } : { attemptedPercent: excess.attemptedPercent }),
      limitPercent: getMaxDiscountPercent(settings, user),
      limitSource: Number(user?.max_discount_percent) > 0 ? 'user' : 'store',
      userSynchronizedAt: settings.synchronization.userSynchronizedAt,
    })
    dispatch(setInteractiveHuman(''))
    // Returns the operator to the discount entry, with the field emptied and the reason shown; the
    // product list stays as it was.
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_SALE_DISCOUNT, interactiveError: excess.text }))
  }
}
