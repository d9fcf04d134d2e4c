import { isRecord, parseJson } from '@/helper/Function/json'
import type { PromotionRecord } from '@/type/database'
import type { ConditionList, PromotionRule } from '@/type/promotion'
import { listConditions } from './listConditions'
import { reportOnce } from './reportOnce'

const CONDITION_RULES: unknown[] = [
  'datetime',
  'document_total',
  'product_quantity',
  'store',
  'customer',
  'paymentmethod',
]
const RESULT_RULES: unknown[] = [
  'document_discount',
  'product_discount',
  'product_condition_discount',
  'product_tags_discount',
  'product_price',
]

export interface PromotionRules {
  conditions: ConditionList
  results: PromotionRule[]
}

/**
 * The conditions and results of a stored promotion; null when they can't be read. A rule that this terminal doesn't know
 * stays in its list, where it never holds and gives nothing. Both are reported.
 */
export function readPromotion(promotion: PromotionRecord): PromotionRules | null {
  const report = (fault: string) => {
    const text = `Promoção "${promotion.name}" (${promotion.idpromotion}): ${fault}.`
    reportOnce(text, 'medium', text)
  }
  const conditions = parseJson(promotion.conditions)
  const stored = parseJson(promotion.results)
  if (!Array.isArray(conditions) || stored === null) {
    report('condições ou resultados ilegíveis')
    return null
  }
  const results: PromotionRule[] = Array.isArray(stored) ? stored.filter(isRecord) : []
  const unknown =
    listConditions(conditions).find(({ rule }) => !CONDITION_RULES.includes(rule)) ??
    results.find(({ rule }) => !RESULT_RULES.includes(rule))
  if (unknown) report(`regra desconhecida "${unknown.rule}"`)
  return { conditions, results }
}
