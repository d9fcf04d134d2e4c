import { roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'
import { perUnit } from './perUnit'
import { getLineNetCents, splitByLargestRemainder, toCents } from './splitCents'

/**
 * Moves what cancelled lines carried of a surcharge or delivery fee in reais to the lines that stay: the customer owes
 * it whatever he takes back. A percentage leaves with its line.
 */
export function moveSurchargeOffCancelledLines(
  productList: readonly SaleProduct[],
  cancelledIndexes: readonly number[],
): SaleProduct[] {
  const lines = [...productList]
  const staying = lines.flatMap((line, index) => (line.cancelled ? [] : [{ line, index }]))
  if (staying.length === 0) return lines

  let surcharge = 0
  let deliveryFee = 0
  for (const index of cancelledIndexes) {
    const line = lines[index]
    const cents = line ? getFixedSurchargeCents(line) : 0
    if (!line || cents <= 0) continue
    if (toCents(line.prorated_delivery_fee) > 0) deliveryFee += cents
    else surcharge += cents
    const rest = roundDecimals((line.total_surcharge ?? 0) - cents / 100, 4)
    const without = { total_surcharge: rest, unit_surcharge: perUnit(rest, line.quantity), prorated_surcharge: 0 }
    lines[index] = { ...line, ...without, prorated_delivery_fee: 0, prorated_service_fee: 0 }
  }
  if (surcharge + deliveryFee === 0) return lines

  const weights = staying.map(({ line }) => getLineNetCents(line))
  const surchargeShares = splitByLargestRemainder(surcharge, weights)
  const deliveryShares = splitByLargestRemainder(deliveryFee, weights)
  for (const [position, { line, index }] of staying.entries()) {
    const delivery = deliveryShares[position] ?? 0
    const share = delivery + (surchargeShares[position] ?? 0)
    if (share === 0) continue
    const total = roundDecimals((line.total_surcharge ?? 0) + share / 100, 4)
    lines[index] = {
      ...line,
      total_surcharge: total,
      unit_surcharge: perUnit(total, line.quantity),
      prorated_surcharge: roundDecimals((line.prorated_surcharge ?? 0) + share / 100, 2),
      prorated_delivery_fee: roundDecimals((line.prorated_delivery_fee ?? 0) + delivery / 100, 2),
      prorated_surcharge_percent: false,
    }
  }
  return lines
}

/**
 * The line's share of a surcharge or delivery fee that the sale owes in reais, whatever the lines come to. A return owes
 * none: what was paid for goods that stay with the customer stays with them.
 */
export function getFixedSurchargeCents(line: SaleProduct): number {
  if (line.sequential_origin) return 0
  const delivery = toCents(line.prorated_delivery_fee)
  const isInReais = line.prorated_surcharge_percent === false || (!line.prorated_surcharge_percent && delivery > 0)
  return isInReais ? toCents(line.prorated_surcharge) || delivery : 0
}
