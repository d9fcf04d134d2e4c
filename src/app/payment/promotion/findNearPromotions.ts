import { parseNumber } from '@/helper/Function/numbers'
import type { PromotionRecord } from '@/type/database'
import type { NearPromotion } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_GO_TO_PAYMENT } from '@/type/sale'
import { countMissing, findMissing } from './findMissing'
import { verifyPromotionTrigger } from './promotionTrigger'
import { readPromotion } from './readPromotion'
import type { PromotionState } from './verifyCondition'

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
    const { found, incomplete } = findMissing(state, rules.conditions, limit, { maxUnits, maxValue })
    if (incomplete) onIncomplete?.(promotion)
    if (!found) continue
    const descriptions = rules.results.map(result => result.description).filter(Boolean)
    near.push({ idpromotion, name, missing: countMissing(found.items), ...found, benefit: descriptions.join('; ') })
  }
  return near.sort((a, b) => a.missing - b.missing || a.missingValue - b.missingValue)
}
