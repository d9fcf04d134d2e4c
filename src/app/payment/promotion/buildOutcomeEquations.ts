import { isRecord } from '@/helper/Function/json'
import type { ConditionList, PromotionRule, Verdict } from '@/type/promotion'
import { NO_COUNT } from './verifyCondition'

const least = (a: number, b: number) => (a === NO_COUNT || b === NO_COUNT ? Math.max(a, b) : Math.min(a, b))

/**
 * Joins what the conditions of a list say: "and" binds tighter than "or". The count is the smallest within each group of
 * "and" and the largest of the groups, whichever of them hold. Every condition is asked, so that a fault anywhere throws;
 * `onFault` is called for the condition's own list, then for each list around it, with the expression as far as it was read.
 */
export function buildOutcomeEquations(
  conditions: ConditionList,
  outcomeOf: (condition: PromotionRule) => Verdict,
  onFault?: (list: ConditionList, equation: string, error: unknown) => void,
): Verdict {
  const whole = { result: false, each: NO_COUNT }
  let equation = ''
  let group = { result: true, each: NO_COUNT }
  const closeGroup = () => {
    whole.result ||= group.result
    whole.each = Math.max(whole.each, group.each)
    group = { result: true, each: NO_COUNT }
  }
  const readWord = (word: unknown) => {
    if (word !== 'and' && word !== 'or') throw new Error('Esperava "and" ou "or" entre duas condições.')
    if (word === 'or') closeGroup()
    equation += ` ${word} `
  }
  const readOperand = (operand: unknown) => {
    const isNested = Array.isArray(operand)
    if (!isNested && !isRecord(operand)) throw new Error(`Esperava uma condição, e não "${operand}".`)
    const { result, each } = isNested ? buildOutcomeEquations(operand, outcomeOf, onFault) : outcomeOf(operand)
    group = { result: group.result && result, each: least(group.each, each) }
    equation += isNested ? `(${result})` : result
  }

  if (conditions.length === 0) return whole
  try {
    for (const [position, element] of conditions.entries()) {
      if (position % 2 === 0) readOperand(element)
      else readWord(element)
    }
    if (conditions.length % 2 === 0) throw new Error('A lista de condições termina sem condição.')
  } catch (error) {
    onFault?.(conditions, equation, error)
    throw error
  }
  closeGroup()
  return whole
}
