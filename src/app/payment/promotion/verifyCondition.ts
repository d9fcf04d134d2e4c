/*
 * Judges one promotion condition against the current sale and reports whether it holds, how many
 * times it is met and which products or card bins it concerns. verifyCondition starts from a
 * failing outcome and overlays what the matching rule finds, so an unknown rule or way simply
 * fails. Amounts go through judgeAmount and dates and times through isInTime; both end in compare,
 * where an unknown operator throws. The state is only read.
 */
import type { AppState } from '@/core/store'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getSecondsSinceMidnight } from '@/helper/Function/dates'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import type { ConditionOutcome, PromotionRule, Verdict } from '@/type/promotion'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { getTotalForPromotions } from './getTotalForPromotions'
import { names, sumConditionQuantity } from './lineMatches'

/** What conditions look at. */
export type PromotionState = Pick<AppState, 'SceneSale' | 'HelperSettings'>

/**
 * The value of `each` when a condition does not count repeats. A count of 0 differs from it: that
 * one was counted and not met even once.
 */
export const NO_COUNT = -1

const COMPARISONS = new Map<unknown, (left: number, right: number) => boolean>([
  ['==', (left, right) => left === right],
  ['===', (left, right) => left === right],
  ['!=', (left, right) => left !== right],
  ['!==', (left, right) => left !== right],
  ['>', (left, right) => left > right],
  ['>=', (left, right) => left >= right],
  ['<', (left, right) => left < right],
  ['<=', (left, right) => left <= right],
])
/**
 * The order follows Date.getDay, where Sunday is 0.
 */
const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday']
const QUANTITY_WAYS: unknown[] = ['any_product', 'specific_product', 'product_tags']
const DAY_MS = 86_400_000

/** What is no number compares to nothing; an operator that is none is a fault of the whole list. */
function compare(left: number | null, operator: unknown, right: number | null): boolean {
  const comparison = COMPARISONS.get(operator)
  // The operator is checked before the numbers, so a faulty one throws even when a side is null.
  if (!comparison) throw new Error(`Operador inválido: ${operator}`)
  // A null side fails with '!=' too.
  return left !== null && right !== null && comparison(left, right)
}

export const isQuantityCondition = ({ rule, way }: PromotionRule) =>
  rule === 'product_quantity' && QUANTITY_WAYS.includes(way)
export const isTotalCondition = ({ rule, way }: PromotionRule) => rule === 'document_total' && way === 'totaldocument'

/** What a condition on a quantity or on a total says of any amount. */
export function judgeAmount({ rule, inputs }: PromotionRule): (amount: number) => Verdict {
  const value = parseNumber(inputs?.value)
  const operator = inputs?.operator
  // Only quantities know 'each'. On a total it reaches compare, which throws because it is no
  // comparison.
  if (rule !== 'product_quantity' || operator !== 'each') {
    return amount => ({ result: compare(amount, operator, value), each: NO_COUNT })
  }
  // Zero or less can't divide the amount, so the condition fails for whatever amount comes.
  if (value === null || value <= 0) return () => ({ result: false, each: NO_COUNT })
  // With value 3, an amount of 7 holds and counts 2, while 2 fails and counts 0. The rounding
  // comes before the floor because 0.3 / 0.1 gives 2.9999999999999996, which would count 2 instead
  // of 3.
  return amount => ({ result: amount >= value, each: Math.floor(roundDecimals(amount / value, 6)) })
}

/** Whether the sale meets one condition. Throws when the condition is faulty. */
export function verifyCondition(state: PromotionState, condition: PromotionRule, now?: Date): ConditionOutcome {
  const { SceneSale: sale } = state
  const outcome = { result: false, each: NO_COUNT, promotionBinList: [], conditionProductIds: [] }
  const { rule, way, inputs } = condition
  if (isQuantityCondition(condition)) {
    const { totalQuantity, conditionProductIds } = sumConditionQuantity(sale.productList, condition)
    return { ...outcome, ...judgeAmount(condition)(totalQuantity), conditionProductIds }
  }
  // A caller that passes `now` can judge several conditions at the same instant.
  if (rule === 'datetime') return { ...outcome, result: isInTime(condition, now ?? trustedNow()) }

  switch (`${rule}/${way}`) {
    case 'document_total/totaldocument':
      return { ...outcome, ...judgeAmount(condition)(getTotalForPromotions(sale)) }
    case 'document_total/totaldiscount':
      return { ...outcome, ...judgeAmount(condition)(sale.totalDiscount) }
    case 'store/selected_stores': {
      const store = String(state.HelperSettings.store?.portalReference ?? '')
      return { ...outcome, result: names(readEntries(inputs?.idstore), store || null) }
    }
    case 'customer/fidelity_participant':
      return { ...outcome, result: sale.fidelityParticipant === true }
    case 'paymentmethod/selected_paymentmethods': {
      // Without a selected index, -1 finds no entry and the method is undefined.
      const method = sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]
      const isChosen = sale.saleStatus === STATUS_WAITING_PAYMENT_METHOD && method !== undefined
      if (!isChosen || !names(readEntries(inputs?.idpaymentmethod), method.idpaymentmethod)) return outcome
      // The bins are handed on in the outcome, not compared with a card here. A missing list reads
      // as one empty entry, which the filter drops.
      const bins = readEntries(inputs?.binlist).map(bin => String(bin).trim())
      return { ...outcome, result: true, promotionBinList: bins.filter(Boolean) }
    }
    default:
      return outcome
  }
}

/**
 * Takes an array as it is and splits other input at commas, without trimming.
 */
const readEntries = (input: unknown): unknown[] => (Array.isArray(input) ? input : String(input ?? '').split(','))

function isInTime({ way, inputs }: PromotionRule, now: Date): boolean {
  const text = String(inputs?.value ?? '').trim()
  switch (way) {
    case 'date':
      // Days elapsed are compared with 0: for a date two days ago '>=' asks 2 >= 0 and holds, for
      // tomorrow's it asks -1 >= 0 and fails.
      return compare(countDaysSince(text, now), inputs?.operator, 0)
    case 'time': {
      // Parts left out count as zero: 08:30 becomes 8 * 3600 + 30 * 60 = 30600 seconds.
      const [hours = 0, minutes = 0, seconds = 0] = text.split(':').map(Number)
      const given = parseNumber(hours * 3600 + minutes * 60 + seconds)
      return compare(getSecondsSinceMidnight(now), inputs?.operator, given)
    }
    case 'day_of_week':
      // The operator plays no part here, and the name must match in lower case.
      return WEEKDAYS[now.getDay()] === text
    case 'day_of_month': {
      const day = parseNumber(text)
      if (day === null) throw new Error(`Dia do mês inválido: ${text}`)
      return compare(now.getDate(), inputs?.operator, day)
    }
    default:
      return false
  }
}

/** Calendar days from a date written dd/mm/yyyy or yyyy-mm-dd to today; null for any other text. */
function countDaysSince(text: string, now: Date): number | null {
  // Both forms end up as year, month, day. Text after the date, such as a time, is ignored.
  const parts =
    /^(\d{1,2})\/(\d{1,2})\/(\d{4})/.exec(text)?.slice(1).reverse() ?? /^(\d{4})-(\d\d)-(\d\d)/.exec(text)?.slice(1)
  if (!parts) return null
  const [year = 0, month = 0, day = 0] = parts.map(Number)
  // Both days are taken as UTC midnights, so a change to daylight saving time can't leave a
  // fraction of a day. Date.UTC counts months from 0.
  return (Date.UTC(now.getFullYear(), now.getMonth(), now.getDate()) - Date.UTC(year, month - 1, day)) / DAY_MS
}
