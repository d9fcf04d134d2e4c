import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { sumBy, uniqueValues } from '@/helper/Function/lists'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { arePricesFixed } from '@/payment/pricing/vipPrices'
import { applyPromotionResults } from '@/payment/promotion/applyPromotionResults'
import { processPromotionConditions } from '@/payment/promotion/processPromotionConditions'
import { verifyPromotionTrigger } from '@/payment/promotion/promotionTrigger'
import { readPromotion } from '@/payment/promotion/readPromotion'
import type { PromotionState } from '@/payment/promotion/verifyCondition'
import { getSaleTotals } from '@/sale/state/getSaleTotals'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import type { PromotionRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SaleChange } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD, type PromotionTrigger } from '@/type/sale'

/**
 * Applies the promotions in force that this moment of the sale triggers, each once in a sale. They come by their priority: a
 * unit that one of them has made cheaper takes no other, while one on the whole sale comes on top.
 */
export function applyPromotions(trigger: PromotionTrigger): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const promotions = await listActivePromotions()
    dispatch(updateSaleReducer(givePromotions(getState(), promotions, trigger)))
  }
}

/** What changes in the sale. Without a promotion its lines are not stored again: that writes the sale to disk. */
function givePromotions(
  { SceneSale: sale, HelperSettings: settings }: PromotionState,
  promotions: readonly PromotionRecord[],
  trigger: PromotionTrigger,
): SaleChange {
  const waitsForMethod = trigger === PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD
  // Every condition is measured against the sale as it stood now, not as earlier promotions left it. On the way to the
  // payment nobody has chosen the method that is highlighted there.
  const measured = { ...sale, ...(!waitsForMethod && { selectedPaymentMethodIndex: null }) }
  const isWholesaleExclusive = settings.general.wholeSalePromotionBehavior === 'only_wholesale'
  let { productList } = sale
  const appliedIds: string[] = []
  const binList: string[] = []
  const texts: string[] = []

  for (const promotion of arePricesFixed(sale) ? [] : promotions) {
    const rules = sale.promotionApplyedIds.includes(promotion.idpromotion) ? null : readPromotion(promotion)
    if (!rules) continue
    if (waitsForMethod && verifyPromotionTrigger(rules.conditions) !== trigger) continue

    const outcome = processPromotionConditions({ SceneSale: measured, HelperSettings: settings }, rules.conditions)
    if (!outcome.result) continue
    const times = outcome.each > 0 ? outcome.each : 1
    const repetitions = Math.min(times, parsePositiveNumber(promotion.limitpersale) ?? times)
    const grant = { results: rules.results, outcome, repetitions, label: promotion.name, isWholesaleExclusive }
    const benefit = applyPromotionResults(productList, grant)
    if (waitsForMethod && costsLessThanPaid(benefit.lines, sale.paymentList)) continue
    productList = benefit.lines
    texts.push(...benefit.texts)
    appliedIds.push(promotion.idpromotion)
    binList.push(...outcome.promotionBinList)
  }

  return {
    promotionBinList: uniqueValues(binList),
    ...(appliedIds.length > 0 && {
      productList,
      promotionApplyedIds: [...sale.promotionApplyedIds, ...appliedIds],
      promotionSumary: { ...sale.promotionSumary, [trigger]: [...sale.promotionSumary[trigger], ...texts] },
    }),
  }
}

/** Recorded payments can't shrink: a sale that cost less than they pay could not be finished. */
function costsLessThanPaid(productList: SaleProduct[], paymentList: SalePayment[]): boolean {
  const { totalFinal } = getSaleTotals({ productList, paymentList })
  return toCents(totalFinal) < sumBy(paymentList, payment => toCents(payment.value))
}

/** The highest priority first; of equal ones the greater id. */
export async function listActivePromotions(): Promise<PromotionRecord[]> {
  const promotions = await db.promotion.where('status').equals('active').toArray()
  return promotions.sort(
    (a, b) => Number(b.priority ?? 0) - Number(a.priority ?? 0) || compareIds(b.idpromotion, a.idpromotion),
  )
}

const compareIds = (a: string, b: string) => (a > b ? 1 : a < b ? -1 : 0)
