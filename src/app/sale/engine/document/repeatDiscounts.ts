/*
 * Works out which discounts the lines of a loaded sale can have, asks for the permission, and puts
 * them on the sale in one update. The prompt leads to judge, which holds the discount against the
 * limit of the user who answered; within it the discount is given at once, above it a second
 * prompt looks for somebody who may release it. A refusal at either prompt ends in the same
 * warning. The discounted lines are worked out anew from the current state when they are judged
 * and again when they are given.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { askDiscountLimitPermission, askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { sumOf } from '@/helper/Function/lists'
import { applyComboGroupDiscount, getItemDiscountCap } from '@/sale/engine/discount/discountCaps'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { calculateGrantedDiscount, getMaxDiscountPercent, isDiscountWithinLimit } from '@/sale/totals/discountLimit'
import { toCents } from '@/sale/totals/splitCents'
import type { UserRecord } from '@/type/database'

const PERMISSION = 'can_apply_discount_document'

/**
 * Gives the lines of a loaded sale the discounts that operators had given on them, as if whoever loads it typed them now: with
 * his permission and his limit, or those of somebody he calls.
 */
export function repeatDiscounts(byLine: ReadonlyMap<string, number>): AppThunk<void> {
  return (dispatch, getState) => {
    // An empty map, or one that adds up to nothing, ends here without a prompt.
    if (sumOf([...byLine.values()]) <= 0) return
    const giveUp = () => showFastMessage('O desconto da venda original não foi repetido.', 'warning')
    const discountLines = () => {
      const { productList } = getState().SceneSale
      // A share stays within the cap of its line: 5,00 asked where the cap is 300 cents gives 300.
      const shares = productList.map(line =>
        Math.min(toCents(byLine.get(line.internal_uuid)), getItemDiscountCap(line).maxDiscountCents),
      )
      return applyComboGroupDiscount(productList, [...productList.keys()], shares)
    }
    const isSameSale = watchSale(getState)
    const give = (user: UserRecord, isReleased: boolean) => {
      // The watch began before the prompt, so an answer that comes when the sale is another one
      // neither records nor changes anything.
      if (!isSameSale()) return
      const productList = discountLines()
      const { grantedCents } = calculateGrantedDiscount(productList)
      registerSuspiciousAction('apply-discount-document', {
        value: grantedCents / 100,
        iduserpermission: user.iduser,
        ...(isReleased && { releasedAboveLimit: true }),
      })
      dispatch(updateSaleReducer({ productList }))
    }
    const judge = (user: UserRecord) => {
      const state = getState()
      const productList = discountLines()
      if (isDiscountWithinLimit(state, { productList, permissionUser: user })) return give(user, false)
      // 1500 cents granted on a reference of 10000 are reported as 15 percent.
      const { grantedCents, referenceGrossCents } = calculateGrantedDiscount(productList)
      return dispatch(
        askDiscountLimitPermission({
          permissionType: PERMISSION,
          currentPercent: getMaxDiscountPercent(state.HelperSettings, user),
          attemptedPercent: (grantedCents / referenceGrossCents) * 100,
          limitOf: candidate => getMaxDiscountPercent(state.HelperSettings, candidate),
          success: releasedBy => give(releasedBy, true),
          fail: giveUp,
        }),
      )
    }
    dispatch(askPermission(PERMISSION, judge, giveUp, 'A venda carregada tinha desconto. Repetir?'))
  }
}
