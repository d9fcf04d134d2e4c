import { formatMoney, parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { getComplementsPrice } from '@/payment/pricing/getComplementsPrice'
import { getLineGrossCents, toCents } from '@/sale/totals/splitCents'
import { addPromotionName } from '@/sale/totals/spreadPromotionValue'
import type { PromotionRule } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'

/** What a promotion gives on single products. Both kinds change the lines that they are handed, and answer their texts. */

const CENT = 0.01

/** The units of a line that no promotion has used yet. */
export function getFreeUnits(line: SaleProduct): number {
  return Math.max(0, roundDecimals(line.quantity - (line.promotion_applied ?? 0), 6))
}

/** Hands out the result's units to the lines in their order, all free ones for 0; none when there are too few. */
function takeUnits(lines: readonly SaleProduct[], quantity: number, label: string | null) {
  const takings: { line: SaleProduct; units: number }[] = []
  let left = quantity > 0 ? quantity : Number.POSITIVE_INFINITY
  for (const line of lines) {
    if (left <= 0) break
    const units = Math.min(getFreeUnits(line), left)
    takings.push({ line, units })
    left = roundDecimals(left - units, 6)
  }
  if (quantity > 0 && left > 0) return []
  for (const { line, units } of takings) {
    line.promotion_applied = roundDecimals((line.promotion_applied ?? 0) + units, 6)
    if (label) line.applied_promotions = addPromotionName(line, label)
  }
  return takings
}

/**
 * Changes a line's promotion per unit as far as the line bears it: each unit keeps a cent, and so does the line after its
 * discount. Answers what the whole line got.
 */
function addPromotion(line: SaleProduct, perUnit: number): number {
  const before = line.unit_promotion || 0
  const bearable = (getLineGrossCents(line) - toCents(line.total_discount) - 1) / 100 / line.quantity
  const highest = Math.max(before, Math.min(line.price - CENT, bearable))
  line.unit_promotion = roundDecimals(Math.max(0, Math.min(before + perUnit, highest)), 8)
  line.total_promotion = roundDecimals(line.unit_promotion * line.quantity, 2)
  return (line.unit_promotion - before) * line.quantity
}

export function giveProductDiscount(lines: SaleProduct[], { way, inputs }: PromotionRule, label: string | null) {
  const value = parseNumber(inputs?.value)
  if (value === null || value < 0) return []
  const quantity = parseNumber(inputs?.quantity) ?? 0
  const isPercent = way === 'percent'
  // An amount may be more than one unit costs: the others of the line bear the rest.
  const offUnit = (line: SaleProduct) => (isPercent ? Math.min(line.price, (line.price * value) / 100) : value)
  const takings = takeUnits(lines, quantity, label)
  const last = takings.at(-1)?.line
  if (!last) return []

  // Nothing may be free on a fiscal document. "Leve 3, pague 2" on three lines of one can at 4,50 takes 4,49 off the first;
  // the cent that it keeps is taken off the second.
  let given = 0
  let kept = 0
  for (const { line, units } of takings) {
    const share = roundDecimals((offUnit(line) * units) / line.quantity, 8)
    if (share >= line.price) kept += CENT
    given += addPromotion(line, share)
  }
  // So is what a line could not bear of a known amount.
  const isKnown = quantity > 0 && (!isPercent || lines.every(line => line.price === last.price))
  let missing = isKnown ? offUnit(last) * quantity - given : kept
  for (const line of [last, ...lines]) {
    const more = addPromotion(line, roundDecimals(missing, 8) / line.quantity)
    missing -= more
    // Without its name it would stay on a comanda that is opened again, and be given once more.
    if (label && more > 0 && !line.applied_promotions?.split('\n').includes(label)) {
      line.applied_promotions = addPromotionName(line, label)
    }
  }

  return takings.map(({ line, units }) => {
    const amount = isPercent ? `${value}% (${formatMoney(offUnit(line))})` : formatMoney(value)
    return `Desconto de ${amount} em ${units === 1 ? '1 unidade' : `${String(units).replace('.', ',')} unidades`} do produto "${line.product_name}".`
  })
}

/** The price is that of the product: its complements are still paid. */
export function giveProductPrice(lines: SaleProduct[], { inputs }: PromotionRule, label: string | null) {
  const price = parseNumber(inputs?.price)
  if (price === null || price < 0) return []
  const texts: string[] = []
  for (const { line, units } of takeUnits(lines, parseNumber(inputs?.quantity) ?? 0, label)) {
    const promised = price + getComplementsPrice(line.complements)
    const blended = (units * promised + (line.quantity - units) * line.price) / line.quantity
    if (line.price > blended) addPromotion(line, line.price - blended)
    else line.price = roundDecimals(blended, 8)
    const count = Number.isInteger(units) && units !== 1 ? `${units} unidades` : '1 unidade'
    texts.push(`Preço do produto "${line.product_name}" alterado para ${formatMoney(price)} em ${count}.`)
  }
  return texts
}
