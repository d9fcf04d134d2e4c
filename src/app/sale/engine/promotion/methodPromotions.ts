import type { AppThunk } from '@/core/store'
import { roundDecimals } from '@/helper/Function/numbers'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { clearPaymentMethodAdjustment, replaceSummaryLine } from '@/sale/totals/paymentMethodAdjustment'
import { perUnit } from '@/sale/totals/perUnit'
import type { MethodPromotion, PromotionShare } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'

/** Takes promotions that a payment method brought off the sale, and nothing else. */
export function takeMethodPromotionsOff(promotions: readonly MethodPromotion[]): AppThunk {
  return (dispatch, getState) => {
    if (promotions.length === 0) return
    const { productList, promotionApplyedIds, promotionSumary } = getState().SceneSale
    const ids = promotions.map(({ idpromotion }) => idpromotion)
    const texts = promotions.flatMap(promotion => promotion.texts)
    dispatch(
      updateSaleReducer({
        productList: productList.map(line => promotions.reduce(takeOffLine, line)),
        promotionApplyedIds: promotionApplyedIds.filter(id => !ids.includes(id)),
        promotionSumary: texts.reduce((summary, text) => replaceSummaryLine(summary, text), promotionSumary),
        paymentMethodPromotions: [],
      }),
    )
  }
}

/** Takes off what the chosen method brought, its discount or surcharge included: no payment came of it. */
export function leavePaymentMethod(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(takeMethodPromotionsOff(getState().SceneSale.paymentMethodPromotions))
    await dispatch(clearPaymentMethodAdjustment())
  }
}

/** What a promotion has changed on the lines. */
export function compareLines(before: readonly SaleProduct[], after: readonly SaleProduct[]): MethodPromotion['lines'] {
  const known = new Map(before.map(line => [line.internal_uuid, line]))
  const shares: MethodPromotion['lines'] = {}
  for (const line of after) {
    const earlier = known.get(line.internal_uuid)
    if (earlier && earlier !== line) shares[line.internal_uuid] = subtract(line, earlier)
  }
  return shares
}

function takeOffLine(line: SaleProduct, { name, lines }: MethodPromotion): SaleProduct {
  const share = lines[line.internal_uuid]
  const names = (line.applied_promotions ?? '').split('\n')
  // A comanda that was opened again has lost its promotions already.
  if (!share || !names.includes(name)) return line
  const rest = subtract(line, share)
  return {
    ...line,
    ...rest,
    unit_promotion: perUnit(rest.total_promotion, line.quantity),
    applied_promotions: names.filter(other => other !== name).join('\n') || null,
  }
}

/** With the payment of a comanda the share comes back from the Portal, its numbers perhaps as texts. */
function subtract(line: PromotionShare, share: PromotionShare): PromotionShare {
  return {
    price: roundDecimals(line.price - Number(share.price), 8),
    total_promotion: roundDecimals(line.total_promotion - Number(share.total_promotion), 4),
    promotion_applied: roundDecimals((line.promotion_applied ?? 0) - Number(share.promotion_applied ?? 0), 6),
  }
}
