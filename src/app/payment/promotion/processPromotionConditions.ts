import { toError } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import type { ConditionList, PromotionOutcome, PromotionRule } from '@/type/promotion'
import { buildOutcomeEquations } from './buildOutcomeEquations'
import { NO_COUNT, type PromotionState, verifyCondition } from './verifyCondition'

/** Whether, and how many times, the sale meets a promotion's conditions. A fault at any depth makes the whole list false. */
export function processPromotionConditions(state: PromotionState, conditions: ConditionList): PromotionOutcome {
  const gathered = { promotionBinList: [] as string[], conditionProductIds: [] as string[] }
  const verify = (condition: PromotionRule) => {
    const outcome = verifyCondition(state, condition)
    gathered.promotionBinList.push(...outcome.promotionBinList)
    gathered.conditionProductIds.push(...outcome.conditionProductIds)
    return outcome
  }
  try {
    return { ...buildOutcomeEquations(conditions, verify, reportFault), ...gathered, isFaulty: false }
  } catch {
    // It was reported by the list that it happened in.
    return { result: false, each: NO_COUNT, ...gathered, isFaulty: true }
  }
}

const reported = new Set<string>()

/** A faulty promotion meets every sale of the day; the store hears of it once while the terminal runs. */
function reportFault(list: ConditionList, equation: string, error: unknown): void {
  const { message, stack = '' } = toError(error)
  const written = JSON.stringify(list)
  if (reported.has(written)) return
  reported.add(written)
  const text = `Erro ao processar condições da promoção.\nEquação: ${equation}\nCondições: ${written}\nErro: ${message}\n\nStack:\n${stack}`
  reportError('high', 'promotion', text)
}
