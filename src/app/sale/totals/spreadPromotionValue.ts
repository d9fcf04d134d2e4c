import { sumBy, sumOf } from '@/helper/Function/lists'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import type { SaleProduct } from '@/type/SaleProduct'
import { perUnit } from './perUnit'
import { getLineGrossCents, splitByLargestRemainder, splitWithinCaps, toCents } from './splitCents'

/** Lines that may take a share of what the shop gives on the whole sale: no other rule has set their price. */
export function takesSharedPromotion(line: SaleProduct): boolean {
  return (
    !line.cancelled &&
    !line.verantis_benefit_applied &&
    !isFromServiceOrder(line) &&
    !(Number(line.total_vip_discount) > 0)
  )
}

/** The names on the line with one more. */
export function addPromotionName({ applied_promotions }: SaleProduct, name: string): string {
  return [applied_promotions, name].filter(Boolean).join('\n')
}

/** The lines with their shares of a promotion of the whole sale, on top of their own, and the cents that they took. */
export function spreadPromotionValue(
  { productList, totalFinal }: { productList: readonly SaleProduct[]; totalFinal: number },
  value: number,
  label: string | null,
): { productList: SaleProduct[]; cents: number } {
  const places = productList.filter(takesSharedPromotion).map(line => {
    const gross = getLineGrossCents(line)
    const current = toCents(line.total_promotion)
    return { line, gross, current, room: Math.max(0, gross - toCents(line.total_discount) - current) }
  })
  // A promotion never makes the sale free.
  const wanted = Math.max(0, Math.min(toCents(value), toCents(totalFinal) - 1))
  const cents = Math.min(
    wanted,
    sumBy(places, place => place.room),
  )
  const byGross = splitByLargestRemainder(
    cents,
    places.map(place => place.gross),
  )
  // What a line can't bear goes to those that have room left.
  const borne = places.map(({ room }, index) => Math.min(byGross[index] ?? 0, room))
  const moved = splitWithinCaps(
    cents - sumOf(borne),
    places.map(({ room }, index) => room - (borne[index] ?? 0)),
  )
  const totals = new Map(
    places.map(({ line, current }, index) => [line, (current + (borne[index] ?? 0) + (moved[index] ?? 0)) / 100]),
  )

  const lines = productList.map(line => {
    const total = totals.get(line)
    if (total === undefined) return line
    return {
      ...line,
      total_promotion: total,
      unit_promotion: perUnit(total, line.quantity),
      ...(label && { applied_promotions: addPromotionName(line, label) }),
    }
  })
  return { productList: lines, cents }
}
