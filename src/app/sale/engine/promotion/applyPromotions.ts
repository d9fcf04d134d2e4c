import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import { uniqueValues } from '@/helper/Function/lists'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { sleep } from '@/helper/Function/sleep'
import {
  applyPromotionResults,
  processPromotionConditions,
  verifyPromotionTrigger,
} from '@/payment/promotion/promotionEngine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PromotionRecord } from '@/type/database'
import {
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  type PromotionTrigger,
} from '@/type/sale'

/** Lets the operator see the items before the screen changes. */
const PAUSE_MS = 150

/** Applies the promotions in force that this moment of the sale triggers, each once in a sale. */
export function applyPromotions(
  done: () => unknown = () => {},
  trigger: PromotionTrigger = PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const promotions = await listActivePromotions()
    // Every condition is measured against the sale as it stood now, not as earlier promotions left it.
    const state = getState()
    const appliedIds: string[] = []
    const binList: string[] = []

    for (const promotion of promotions) {
      if (state.SceneSale.promotionApplyedIds.includes(promotion.idpromotion)) continue
      const conditions = parseJson(promotion.conditions)
      const results = parseJson(promotion.results)
      if (!Array.isArray(conditions) || !Array.isArray(results)) continue
      const waitsForMethod = trigger === PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
      if (waitsForMethod && verifyPromotionTrigger(conditions) !== trigger) continue

      const outcome = processPromotionConditions(state, conditions)
      if (!outcome.result) continue
      const times = outcome.each > 0 ? outcome.each : 1
      const limit = parsePositiveNumber(promotion.limitpersale) ?? times
      await dispatch(applyPromotionResults(trigger, results, outcome, Math.min(times, limit), promotion.name))
      appliedIds.push(promotion.idpromotion)
      binList.push(...outcome.promotionBinList)
    }

    const { promotionApplyedIds } = getState().SceneSale
    dispatch(
      updateSaleReducer({
        promotionBinList: uniqueValues(binList),
        ...(appliedIds.length > 0 && { promotionApplyedIds: [...promotionApplyedIds, ...appliedIds] }),
      }),
    )
    await sleep(PAUSE_MS)
    await done()
  }
}

/** The highest priority first; of equal ones the greater id. */
export async function listActivePromotions(): Promise<PromotionRecord[]> {
  const promotions = await db.promotion.where('status').equals('active').toArray()
  return promotions.sort(
    (a, b) => Number(b.priority ?? 0) - Number(a.priority ?? 0) || compareIds(b.idpromotion, a.idpromotion),
  )
}

const compareIds = (a: string, b: string) => (a > b ? 1 : a < b ? -1 : 0)
