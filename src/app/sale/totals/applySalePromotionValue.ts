import type { AppThunk } from '@/core/store'
import { roundDecimals } from '@/helper/Function/numbers'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import { calculateSaleTotals } from './calculateSaleTotals'
import { perUnit } from './perUnit'
import { getLineGrossCents, splitByLargestRemainder, toCents } from './splitCents'

/** Lines that may take a share of what the shop gives on the whole sale: no other rule has set their price. */
export function takesSharedPromotion(line: SaleProduct): boolean {
  return (
    !line.cancelled &&
    !line.verantis_benefit_applied &&
    !isFromServiceOrder(line) &&
    !(Number(line.total_vip_discount) > 0)
  )
}

/** Spreads a promotion of the whole sale over its lines, on top of their promotions or in place of them. */
export function applySalePromotionValue(
  value: number,
  addToCurrent = false,
  label: string | null = null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, totalFinal } = getState().SceneSale
    const eligible = productList.filter(takesSharedPromotion)
    if (eligible.length === 0) {
      dispatch(updateSaleReducer({ totalPromotion: 0 }))
      const hasVipDiscount = productList.some(line => !line.cancelled && Number(line.total_vip_discount) > 0)
      if (hasVipDiscount) await dispatch(calculateSaleTotals())
      return
    }

    const currentCents = (line: SaleProduct) => (addToCurrent ? toCents(line.total_promotion) : 0)
    const room = eligible.reduce(
      (sum, line) => sum + Math.max(0, getLineGrossCents(line) - toCents(line.total_discount) - currentCents(line)),
      0,
    )
    // A promotion never makes the sale free.
    const wanted = Math.min(toCents(value), toCents(totalFinal) - 1)
    const amount = Math.min(Math.max(0, wanted), room)
    const shares = splitByLargestRemainder(amount, eligible.map(getLineGrossCents))
    const shareOf = new Map(eligible.map((line, index) => [line, shares[index] ?? 0]))

    const lines = productList.map(line => {
      const share = shareOf.get(line)
      if (share === undefined) return line
      const total = (currentCents(line) + share) / 100
      return {
        ...line,
        total_promotion: total,
        unit_promotion: perUnit(total, line.quantity),
        ...(label && { applied_promotions: [line.applied_promotions, label].filter(Boolean).join('\n') }),
      }
    })
    dispatch(updateSaleReducer({ productList: lines, totalPromotion: roundDecimals(amount / 100, 2) }))
    await dispatch(calculateSaleTotals())
  }
}
