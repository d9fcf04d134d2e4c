/*
 * Gives a promotion's results to the sale's lines and collects the texts that tell of them. Each
 * pass runs through the results in order, handing the lines from one to the next, either as a
 * discount spread over the whole sale or as a benefit on matching products. Both kinds answer the
 * very list they got when they give nothing, and the loop relies on that to stop early.
 */
import { formatMoney, parseNumber } from '@/helper/Function/numbers'
import { getSaleTotals } from '@/sale/state/getSaleTotals'
import { spreadPromotionValue } from '@/sale/totals/spreadPromotionValue'
import type { ConditionOutcome, PromotionRule } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'
import { matchesPromotionScope } from './matchesPromotionScope'
import { getFreeUnits, giveProductDiscount, giveProductPrice } from './productBenefits'

export interface PromotionGrant {
  results: readonly PromotionRule[]
  outcome: Pick<ConditionOutcome, 'conditionProductIds'>
  repetitions: number
  /** The promotion's name, for the lines that it touches. */
  label: string | null
  /** Lines at their wholesale price take no promotion besides. */
  isWholesaleExclusive: boolean
}

/**
 * `lines` must be the same object as the input when nothing was given; an equal copy would keep
 * the passes running.
 */
interface Benefit {
  lines: SaleProduct[]
  /** For the operator and the coupon. */
  texts: string[]
}

/** The lines with a promotion's results given so many times; each result sees what the one before has left. */
export function applyPromotionResults(productList: SaleProduct[], grant: PromotionGrant): Benefit {
  let lines = productList
  const texts: string[] = []
  // `repetitions` is an upper bound: with 3 allowed, a second pass that changes nothing is the
  // last.
  for (let pass = 0; pass < grant.repetitions; pass++) {
    const before = lines
    for (const result of grant.results) {
      const give = result.rule === 'document_discount' ? giveDocumentDiscount : giveProductBenefit
      const benefit = give(lines, result, grant)
      lines = benefit.lines
      texts.push(...benefit.texts)
    }
    // Nothing is left to give to.
    if (lines === before) break
  }
  return { lines, texts }
}

function giveDocumentDiscount(
  lines: SaleProduct[],
  { way, inputs }: PromotionRule,
  { label }: PromotionGrant,
): Benefit {
  const value = parseNumber(inputs?.value)
  if (value === null) return { lines, texts: [] }
  // Totals are taken again from the current lines, so a later result does not work with stale
  // ones. With `totalItems` at 50, 10 percent promises 5.
  const { totalItems = 0, totalFinal = 0 } = getSaleTotals({ productList: lines, paymentList: [] })
  const amount = way === 'percent' ? (totalItems * value) / 100 : value
  const promised = way === 'percent' ? `${value}% (${formatMoney(amount)})` : formatMoney(amount)
  const spread = spreadPromotionValue({ productList: lines, totalFinal }, amount, label)
  if (spread.cents === 0) return { lines, texts: [] }
  return { lines: spread.productList, texts: [`Desconto de ${promised} no total da venda.`] }
}

function giveProductBenefit(lines: SaleProduct[], result: PromotionRule, grant: PromotionGrant): Benefit {
  // Checked anew for each result, since an earlier one may have used up a line's free units. A
  // line with a VIP discount is left out altogether, one at its wholesale price only if the
  // promotion demands it.
  const isEligible = (line: SaleProduct) =>
    matchesPromotionScope(line, result, grant.outcome) &&
    !line.cancelled &&
    !line.verantis_benefit_applied &&
    !(Number(line.total_vip_discount) > 0) &&
    !(line.is_wholesale && grant.isWholesaleExclusive) &&
    getFreeUnits(line) > 0
  // The benefit is written into copies, keyed by their originals, so the lines passed in stay
  // untouched and each copy finds its place again.
  const copies = new Map(lines.filter(isEligible).map(line => [line, { ...line }]))
  const give = result.rule === 'product_price' ? giveProductPrice : giveProductDiscount
  const texts = give([...copies.values()], result, grant.label)
  return { lines: texts.length > 0 ? lines.map(line => copies.get(line) ?? line) : lines, texts }
}
