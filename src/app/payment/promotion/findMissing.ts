import { sumBy, uniqueValues } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { getUnitDecimals } from '@/helper/Function/product/units'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import type { ConditionList, MissingItem, PromotionRule, Verdict } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'
import { buildOutcomeEquations } from './buildOutcomeEquations'
import { forEachCombinationByTotal } from './forEachCombinationByTotal'
import { getTotalForPromotions } from './getTotalForPromotions'
import { matchesCondition, sumConditionQuantity } from './lineMatches'
import { listConditions } from './listConditions'
import { processPromotionConditions } from './processPromotionConditions'
import {
  isQuantityCondition,
  isTotalCondition,
  judgeAmount,
  NO_COUNT,
  type PromotionState,
  verifyCondition,
} from './verifyCondition'

export const MAX_NEAR_PROMOTION_SIMULATIONS = 10_000

export interface MissingSearch {
  found: { items: MissingItem[]; missingValue: number } | null
  /** The units found, as lines of their own. */
  addedLines: SaleProduct[]
  /** How many times the promotion applies without them. */
  times: number
  /** The search gave up before it had tried everything. */
  incomplete: boolean
}

/** A product of the sale of which the customer might take more. */
interface Target {
  key: string
  sample: SaleProduct
  productName: string | null
}

/** A condition measured once against the sale: units and money are then added in thought, never to a copy of the sale. */
interface Gauge {
  /** What it says with so many more units of each target, and so much more money. */
  judge: (counts: readonly number[], extra: number) => Verdict
  /** For each target, whether its units matter. */
  dependsOn: boolean[]
}

const NOTHING: MissingSearch = { found: null, addedLines: [], times: 0, incomplete: false }

/** The smallest addition of units, then of money, with which a promotion would apply more times than it does. */
export function findMissing(
  state: PromotionState,
  conditions: ConditionList,
  limitPerSale: number,
  { maxUnits, maxValue }: { maxUnits: number; maxValue: number },
): MissingSearch {
  const all = listConditions(conditions)
  const targets = maxUnits > 0 ? findAddableTargets(state.SceneSale.productList, all) : []
  const totalValues = all.filter(isTotalCondition).flatMap(({ inputs }) => parseNumber(inputs?.value) ?? [])
  if (targets.length === 0 && !(maxValue > 0 && totalValues.length > 0)) return NOTHING
  const outcome = processPromotionConditions(state, conditions)
  if (outcome.isFaulty) return NOTHING

  const countTimes = ({ result, each }: Verdict) =>
    result ? Math.min(each === NO_COUNT ? 1 : each, limitPerSale > 0 ? limitPerSale : Number.POSITIVE_INFINITY) : 0
  const current = countTimes(outcome)
  const gauges = new Map(all.map(condition => [condition, measure(state, condition, targets)]))
  const beatsCurrent = (verdictOf: (gauge: Gauge) => Verdict) =>
    countTimes(buildOutcomeEquations(conditions, condition => verdictOf(gauges.get(condition) as Gauge))) > current

  const search = { ...NOTHING, times: current }
  let budget = MAX_NEAR_PROMOTION_SIMULATIONS
  const visit = (counts: readonly number[]) => {
    const total = getTotalForPromotions(state.SceneSale) + sumAdded(counts, targets.map(getPrice))
    for (const missingValue of [0, ...findValueCandidates(total, totalValues, maxValue)]) {
      if (budget-- <= 0) return true
      if (!beatsCurrent(gauge => gauge.judge(counts, missingValue))) continue
      const items = targets.map(({ productName }, index) => ({ productName, missing: counts[index] ?? 0 }))
      search.found = { items: items.filter(item => item.missing > 0), missingValue }
      search.addedLines = targets.flatMap(({ sample }, index) => asAdded(sample, counts[index] ?? 0))
      return true
    }
    return false
  }
  // What depends on a target that has no count yet is taken as met.
  const isPromising = (counts: readonly number[]) =>
    budget > 0 &&
    beatsCurrent(gauge => {
      if (gauge.dependsOn.includes(true, counts.length)) return { result: true, each: current + 1 }
      budget -= 1
      return gauge.judge(counts, 0)
    })
  const candidates = targets.map((_, index) => [0, ...findBreakpoints(gauges.values(), index, maxUnits, current + 1)])
  forEachCombinationByTotal(candidates, maxUnits, visit, isPromising)
  return { ...search, incomplete: !search.found && budget <= 0 }
}

const getKey = (line: SaleProduct) => `${line.idproduct}|${line.product_code ?? ''}`
const getPrice = ({ sample }: Target) => sample.price
const isAddable = (line: SaleProduct) =>
  Number.isInteger(line.quantity) &&
  line.quantity > 0 &&
  getUnitDecimals(line.product_unit) === 0 &&
  !isComboItem(line) &&
  !isFromServiceOrder(line)

/** More of a line's goods, before anything was given on them. */
function asAdded(sample: SaleProduct, quantity: number): SaleProduct[] {
  const nothingGiven = {
    total_discount: 0,
    unit_discount: 0,
    total_promotion: 0,
    unit_promotion: 0,
    promotion_applied: 0,
    total_vip_discount: 0,
    vip_unit_discount: 0,
  }
  return quantity > 0 ? [{ ...sample, ...nothingGiven, quantity }] : []
}

function sumAdded(counts: readonly number[], perUnit: readonly number[]): number {
  return counts.reduce((sum, count, index) => sum + count * (perUnit[index] ?? 0), 0)
}

/** One product of the sale for each quantity condition, unless an earlier one serves it too. */
function findAddableTargets(lines: readonly SaleProduct[], conditions: readonly PromotionRule[]): Target[] {
  const targets: Target[] = []
  for (const condition of conditions.filter(isQuantityCondition)) {
    const matched = lines.filter(line => matchesCondition(line, condition))
    const isServed = targets.some(({ key }) => matched.some(line => getKey(line) === key))
    const sample = isServed ? undefined : matched.find(isAddable)
    if (!sample) continue
    const productName = condition.way === 'specific_product' ? sample.product_name : null
    targets.push({ key: getKey(sample), sample, productName })
  }
  return targets
}

function measure(state: PromotionState, condition: PromotionRule, targets: readonly Target[]): Gauge {
  const judge = judgeAmount(condition)
  if (isTotalCondition(condition)) {
    const prices = targets.map(getPrice)
    return {
      judge: (counts, extra) =>
        judge(roundDecimals(getTotalForPromotions(state.SceneSale) + sumAdded(counts, prices) + extra, 2)),
      dependsOn: targets.map(() => true),
    }
  }
  if (isQuantityCondition(condition)) {
    const { totalQuantity } = sumConditionQuantity(state.SceneSale.productList, condition)
    const dependsOn = targets.map(({ sample }) => matchesCondition(sample, condition))
    const units = dependsOn.map(Number)
    return { judge: counts => judge(roundDecimals(totalQuantity + sumAdded(counts, units), 6)), dependsOn }
  }
  const verdict = verifyCondition(state, condition)
  return { judge: () => verdict, dependsOn: [] }
}

/** The only counts of a target at which some condition changes its mind; counts above the cap make no difference. */
function findBreakpoints(gauges: Iterable<Gauge>, target: number, maxUnits: number, cap: number): number[] {
  const breakpoints = new Set<number>()
  const counts = new Array<number>(target + 1).fill(0)
  for (const { judge, dependsOn } of gauges) {
    if (!dependsOn[target]) continue
    let previous = judge([], 0)
    for (let count = 1; count <= maxUnits; count++) {
      counts[target] = count
      const next = judge(counts, 0)
      const hasChanged = next.result !== previous.result || Math.min(next.each, cap) !== Math.min(previous.each, cap)
      if (hasChanged) breakpoints.add(count)
      previous = next
    }
  }
  return [...breakpoints].sort((a, b) => a - b)
}

/** The amounts that would reach each asked total, or just pass it. */
function findValueCandidates(total: number, askedTotals: readonly number[], maxValue: number): number[] {
  const amounts = askedTotals.flatMap(asked => [asked - total, asked - total + 0.01].map(gap => roundDecimals(gap, 2)))
  return uniqueValues(amounts.filter(amount => amount > 0 && amount <= maxValue)).sort((a, b) => a - b)
}

export const countMissing = (items: readonly MissingItem[]) => sumBy(items, item => item.missing)
