import { isRecord, parseJson } from '@/helper/Function/json'
import type { PromotionRecord } from '@/type/database'
import type { ConditionList, PromotionRule } from '@/type/promotion'

export interface PromotionRules {
  conditions: ConditionList
  results: PromotionRule[]
}

/** The conditions and results of a stored promotion; null when they can't be read. */
export function readPromotion(promotion: PromotionRecord): PromotionRules | null {
  const conditions = parseJson(promotion.conditions)
  const results = parseJson(promotion.results)
  if (!Array.isArray(conditions) || results === null) return null
  return { conditions, results: Array.isArray(results) ? results.filter(isRecord) : [] }
}
