/*
 * Puts the club's discounts on the sale's lines and can take them off again. The answer is first
 * checked against VerantisAnswer; applyVerantisBenefit then works on copies of the lines and
 * returns them with the operator's texts, leaving it to the caller to store them. Each discounted
 * line carries its earlier promotion values in its own fields, and these are all that
 * revertVerantisBenefit needs to restore it. The summary texts are found again by their label.
 */
import * as v from 'valibot'
import { formatMoney, parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { getLineNetCents, toCents } from '@/sale/totals/splitCents'
import { addPromotionName } from '@/sale/totals/spreadPromotionValue'
import { Text } from '@/sync/client/answerShapes'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PromotionSummary } from '@/type/SceneSale'
import { PROMOTION_TRIGGER_ON_GO_TO_PAYMENT, PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD } from '@/type/sale'

const Item = v.object({ line: Text, discount_total: v.nullish(Text, '0.00'), cashback: v.nullish(Text, '0.00') })

export const VerantisAnswer = v.object({
  verantis_transaction_id: v.nullish(Text, null),
  key: v.nullish(Text, null),
  points_balance: v.nullish(Text, null),
  cashback_balance: v.nullish(Text, null),
  items: v.nullish(v.array(Item), []),
})
export type VerantisAnswer = v.InferOutput<typeof VerantisAnswer>

/**
 * Every summary text must begin with this label and a colon, or stripVerantisSummary would leave
 * it behind.
 */
const LABEL = 'Verantis'

/**
 * The lines with the club's discounts as promotions, what the operator reads of them, and what is kept of the answer. The
 * lines of a billed budget may have been quoted with a promotion, and get no second one.
 */
export function applyVerantisBenefit(lines: readonly SaleProduct[], answer: VerantisAnswer, isBudget = false) {
  // The transaction id is left out because the caller stores it in a field of its own.
  const { verantis_transaction_id: _id, ...benefitData } = answer
  const productList = lines.map(line => ({ ...line }))
  // Holds the same copies as `productList`, so a change made through the cart shows up in the
  // returned lines.
  const cart = productList.filter(line => !line.cancelled)
  // Only lines whose whole quantity already had a promotion count as quoted; they can still earn
  // cashback.
  const quoted = new Set(isBudget ? cart.filter(line => (line.promotion_applied ?? 0) >= line.quantity) : [])
  const summary: string[] = []
  for (const item of answer.items) {
    // Line numbers start at 1 and skip cancelled lines, just as verantisCartItems counts them.
    // With A, a cancelled B and C, line "2" is C. An unknown number finds nothing and is passed
    // over.
    const line = cart[Number(item.line) - 1]
    if (!line || isFromServiceOrder(line) || isPizzaItem(line)) continue
    // A sale of 0,00 could not be finished.
    const othersCost = cart.some(other => other !== line && getLineNetCents(other) > 0)
    // In cents. If the only line with a value nets 10,00, the room is 1000 - 1 = 999, so a
    // discount of 12,00 is cut to 9,99. With another line of value the full 10,00 could be taken.
    const room = quoted.has(line) ? 0 : getLineNetCents(line) - (othersCost ? 0 : 1)
    const discount = Math.max(0, Math.min(toCents(item.discount_total), room)) / 100
    const cashback = parseNumber(item.cashback) ?? 0
    const product = `no produto "${line.product_name}"`
    // Cashback alone marks the line too, although its prices stay as they are.
    if (discount > 0 || cashback > 0) line.verantis_benefit_applied = true
    if (discount > 0) {
      giveDiscount(line, discount)
      summary.push(`${LABEL}: desconto de ${formatMoney(discount)} ${product}.`)
    }
    if (cashback > 0) summary.push(`${LABEL}: acúmulo de cashback de ${formatMoney(cashback)} ${product}.`)
  }
  if (answer.items.length === 0 && toCents(answer.cashback_balance) > 0) {
    summary.push(`${LABEL}: benefício de cashback acumulado. Saldo: ${formatMoney(answer.cashback_balance)}.`)
  }
  return { productList, summary, benefitData }
}

function giveDiscount(line: SaleProduct, discount: number): void {
  // An answer may name a line twice: what is kept is the line as it was before the club.
  if (line.verantis_discount_total === undefined) {
    line.verantis_previous_unit_promotion = line.unit_promotion
    line.verantis_previous_total_promotion = line.total_promotion
    line.verantis_previous_promotion_applied = line.promotion_applied
    line.verantis_previous_applied_promotions = line.applied_promotions
    line.applied_promotions = addPromotionName(line, LABEL)
  }
  line.verantis_discount_total = roundDecimals((line.verantis_discount_total ?? 0) + discount, 2)
  // The unit value keeps 8 decimals so that it multiplies back to the total: 1,00 over 3 units
  // gives 0,33333333. A quantity of 0 divides by 1.
  line.unit_promotion = roundDecimals((line.unit_promotion || 0) + discount / (line.quantity || 1), 8)
  line.total_promotion = roundDecimals((line.total_promotion || 0) + discount, 2)
  line.promotion_applied = line.quantity
}

/** The lines as they were before the club's benefit. */
export function revertVerantisBenefit(lines: readonly SaleProduct[]): SaleProduct[] {
  return lines.map(line => {
    const {
      verantis_benefit_applied: isApplied,
      verantis_discount_total: discount,
      verantis_previous_unit_promotion: unit,
      verantis_previous_total_promotion: total,
      verantis_previous_promotion_applied: promotion_applied,
      verantis_previous_applied_promotions: applied_promotions,
      ...plain
    } = line
    // Lines that the club never touched are returned as the same objects.
    if (!isApplied) return line
    // Only cashback was given: no earlier values were saved, so restoring them would wipe the
    // line's own promotion.
    if (!discount) return plain
    // A comanda may carry these amounts as text.
    const promotion = { unit_promotion: parseNumber(unit) ?? 0, total_promotion: parseNumber(total) ?? 0 }
    return { ...plain, ...promotion, promotion_applied, applied_promotions }
  })
}

export function stripVerantisSummary(summary: PromotionSummary): PromotionSummary {
  const strip = (trigger: keyof PromotionSummary) => summary[trigger].filter(text => !text.startsWith(`${LABEL}:`))
  return {
    [PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]: strip(PROMOTION_TRIGGER_ON_GO_TO_PAYMENT),
    [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: strip(PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD),
  }
}
