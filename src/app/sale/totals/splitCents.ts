import { sumBy, sumOf } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'

/** Money is split here and nowhere else: in whole cents, so that the shares add up to the amount. */

/** Reais as whole cents, halves upwards. What is no number counts as 0. */
export function toCents(value: unknown): number {
  return Math.round((parseNumber(value) ?? 0) * 100)
}

/** A percentage of whole cents, half a cent upwards: on the screen and on paper the same. */
export function takePercent(cents: number, percent: number): number {
  return Math.round(roundDecimals((cents * percent) / 100, 6))
}

/** Splits whole cents over the weights. With no weight at all, every entry weighs the same. */
export function splitByLargestRemainder(amountCents: number, weights: readonly number[]): number[] {
  const totalWeight = sumOf(weights)
  if (totalWeight === 0)
    return weights.length === 0
      ? []
      : splitByLargestRemainder(
          amountCents,
          weights.map(() => 1),
        )

  // Whole numbers throughout: the remainders decide who gets a cent, and fractions in doubles would lie about ties.
  const shares = weights.map((weight, index) => {
    const remainder = (amountCents * weight) % totalWeight
    return { index, remainder, cents: (amountCents * weight - remainder) / totalWeight }
  })
  const leftover = amountCents - sumBy(shares, share => share.cents)

  // The sort is stable: on a tie the earlier entry gets the cent.
  const byRemainder = [...shares].sort((a, b) => b.remainder - a.remainder)
  for (const share of byRemainder.slice(0, leftover)) share.cents += 1
  return shares.map(share => share.cents)
}

/** The shares of an amount by product; none when there is nothing to split. */
export function splitByLargestRemainderByProduct(
  amountCents: number,
  items: readonly { product: { idproduct: string }; subtotalCents: number }[],
  totalCents: number,
): Map<string, number> {
  if (amountCents <= 0 || totalCents <= 0) return new Map()
  const shares = splitByLargestRemainder(
    amountCents,
    items.map(item => item.subtotalCents),
  )
  return new Map(items.map((item, index) => [item.product.idproduct, shares[index] ?? 0]))
}

/** Splits an amount in proportion to the caps, as far as they hold it; no share exceeds its cap. */
export function splitWithinCaps(amountCents: number, capsCents: readonly number[]): number[] {
  const room = sumOf(capsCents)
  if (room === 0) return capsCents.map(() => 0)
  return splitByLargestRemainder(Math.min(Math.max(amountCents, 0), room), capsCents)
}

/** What a line is worth at its price, before anything is taken off. */
export function getLineGrossCents(line: Pick<SaleProduct, 'price' | 'quantity'>): number {
  return toCents((parseNumber(line.price) ?? 0) * (parseNumber(line.quantity) ?? 0))
}

/** What a line is worth after its discount and promotion. */
export function getLineNetCents(line: SaleProduct): number {
  return Math.max(0, getLineGrossCents(line) - toCents(line.total_discount) - toCents(line.total_promotion))
}
