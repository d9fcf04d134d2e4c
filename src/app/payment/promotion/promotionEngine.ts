import type { AppState, AppThunk } from '@/core/store'
import type { PromotionRecord } from '@/type/database'
import type { CarriedRecord, NearPromotion } from '@/type/SceneSale'
import {
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  type PromotionTrigger,
} from '@/type/sale'

/**
 * What promotions ask of a sale and what they give. This terminal does not evaluate their conditions yet: none holds, and
 * the sale goes at its normal prices.
 */

export interface PromotionOutcome {
  result: boolean
  /** How many times the conditions hold; -1 when they don't count. */
  each: number
  promotionBinList: string[]
  conditionProductIds: string[]
}

/** The moment at which a promotion can hold: one that asks for a payment method waits for its choice. */
export function verifyPromotionTrigger(conditions: readonly unknown[]): PromotionTrigger {
  const asksForMethod = (condition: unknown): boolean =>
    Array.isArray(condition)
      ? condition.some(asksForMethod)
      : (condition as CarriedRecord | null)?.rule === 'paymentmethod'
  return conditions.some(asksForMethod)
    ? PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
    : PROMOTION_TRIGGER_ON_GO_TO_PAYMENT
}

export function processPromotionConditions(_state: AppState, _conditions: readonly unknown[]): PromotionOutcome {
  return { result: false, each: -1, promotionBinList: [], conditionProductIds: [] }
}

/** Gives a promotion's benefits to the sale, so many times. */
export function applyPromotionResults(
  _trigger: PromotionTrigger,
  _results: readonly unknown[],
  _outcome: PromotionOutcome,
  _repetitions = 1,
  _label: string | null = null,
): AppThunk<Promise<void>> {
  return async () => {}
}

/** The promotions that a small addition to the sale would reach. */
export function findNearPromotions(
  _state: AppState,
  _promotions: readonly PromotionRecord[],
  _maxUnits: number,
  _maxValue = 0,
  _onIncomplete?: (promotion: PromotionRecord) => void,
): NearPromotion[] {
  return []
}

export function describeMissingItems(_items: readonly CarriedRecord[], _missingValue: number): string {
  return ''
}
