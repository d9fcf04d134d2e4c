import { isRecord } from '@/helper/Function/json'
import type { ConditionList, PromotionRule } from '@/type/promotion'

/** The conditions of a list at any depth, in their order. */
export function listConditions(conditions: ConditionList): PromotionRule[] {
  return conditions.flatMap(element => {
    if (Array.isArray(element)) return listConditions(element)
    return isRecord(element) ? [element] : []
  })
}
