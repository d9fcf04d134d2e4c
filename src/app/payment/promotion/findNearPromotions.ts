import { parseNumber } from '@/helper/Function/numbers'
import { priceByQuantity } from '@/payment/pricing/wholesalePrices'
import { getSaleTotals } from '@/sale/state/getSaleTotals'
import type { PromotionRecord } from '@/type/database'
import type { NearPromotion } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_GO_TO_PAYMENT } from '@/type/sale'
import { applyPromotionResults } from './applyPromotionResults'
import { countMissing, findMissing, type MissingSearch } from './findMissing'
import { processPromotionConditions } from './processPromotionConditions'
import { verifyPromotionTrigger } from './promotionTrigger'
import { type PromotionRules, readPromotion } from './readPromotion'
import type { PromotionState } from './verifyCondition'

/**
 * Whether the customer would pay less for having added what is missing. Lines at a VIP, a club's or a wholesale price may take
 * no promotion: who is promised a free unit there pays for it.
 */
function bringsBenefit(
  state: PromotionState,
  { conditions, results }: PromotionRules,
  { addedLines, times }: MissingSearch,
): boolean {
  const lines = priceByQuantity(state, [...state.SceneSale.productList, ...addedLines])
  const outcome = processPromotionConditions(
    { ...state, SceneSale: { ...state.SceneSale, productList: lines } },
    conditions,
  )
  const isWholesaleExclusive = state.HelperSettings.general.wholeSalePromotionBehavior === 'only_wholesale'
  const getTotal = (repetitions: number) => {
    const grant = { results, outcome, repetitions, label: null, isWholesaleExclusive }
    return getSaleTotals({ productList: applyPromotionResults(lines, grant).lines, paymentList: [] }).totalFinal ?? 0
  }
  return getTotal(times + 1) < getTotal(times)
}

/** The promotions that a small addition to the sale would reach, the nearest first. */
export function findNearPromotions(
  state: PromotionState,
  promotions: readonly PromotionRecord[],
  maxUnits: number,
  maxValue = 0,
  onIncomplete?: (promotion: PromotionRecord) => void,
): NearPromotion[] {
  const near: NearPromotion[] = []
  for (const promotion of promotions) {
    const { idpromotion, name, limitpersale } = promotion
    const rules = state.SceneSale.promotionApplyedIds.includes(idpromotion) ? null : readPromotion(promotion)
    if (!rules || verifyPromotionTrigger(rules.conditions) !== PROMOTION_TRIGGER_ON_GO_TO_PAYMENT) continue
    const limit = parseNumber(limitpersale) ?? 0
    const search = findMissing(state, rules.conditions, limit, { maxUnits, maxValue })
    const { found, incomplete } = search
    if (incomplete) onIncomplete?.(promotion)
    if (!found || !bringsBenefit(state, rules, search)) continue
    const descriptions = rules.results.map(result => result.description).filter(Boolean)
    near.push({ idpromotion, name, missing: countMissing(found.items), ...found, benefit: descriptions.join('; ') })
  }
  return near.sort((a, b) => a.missing - b.missing || a.missingValue - b.missingValue)
}
