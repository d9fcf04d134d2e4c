import { roundDecimals } from '@/helper/Function/numbers'
import { getFixedSurchargeCents } from '@/sale/totals/moveSurchargeOffCancelledLines'
import { perUnit } from '@/sale/totals/perUnit'
import { getLineGrossCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'

/** What the whole sale owes, such as a delivery fee: the line's part of it, inside its surcharge. */
const SALE_SURCHARGES = ['prorated_surcharge', 'prorated_delivery_fee', 'prorated_service_fee'] as const
const SURCHARGES = ['total_surcharge', 'prorated_paymentmethod_surcharge', ...SALE_SURCHARGES] as const
const DISCOUNTS = [
  'total_discount',
  'prorated_discount',
  'returnableDiscount',
  'clubDiscount',
  'clubSaleDiscount',
  'marketplaceDiscount',
] as const
const CARRIED = [
  ...DISCOUNTS,
  'total_promotion',
  'total_vip_discount',
  'prorated_paymentmethod_discount',
  ...SURCHARGES,
] as const satisfies readonly (keyof SaleProduct)[]

type Carried = { [Field in (typeof CARRIED)[number]]?: number }

/**
 * The line in another quantity. Its discounts, surcharges and promotions grow or shrink with it, in whole cents: lines that
 * are a fraction off would not add up to the sale. Its part of what the sale owes in reais, such as a delivery fee, stays.
 */
export function rescaleLine(line: SaleProduct, quantity: number): SaleProduct {
  const { carried, ratio } = shareOut(line, quantity)
  const owed = getFixedSurchargeCents(line) / 100
  if (owed > 0) {
    for (const field of SALE_SURCHARGES) if (line[field]) carried[field] = line[field]
    carried.total_surcharge = roundDecimals((line.total_surcharge - owed) * ratio + owed, 2)
  }
  return resize(line, quantity, carried)
}

/**
 * The line with one unit more or less: its discount and its surcharge stay as they were typed, as far as the line is worth it.
 * Promotions and a percentage of the sale shrink with the line.
 */
export function stepQuantity(line: SaleProduct, quantity: number): SaleProduct {
  const { carried } = shareOut(line, Math.min(quantity, line.quantity))
  const kept = line.prorated_surcharge_percent ? DISCOUNTS : [...DISCOUNTS, ...SURCHARGES]
  for (const field of kept) if (line[field]) carried[field] = line[field]
  return resize(line, quantity, carried)
}

/** The part of a sold line that comes back, with its share of all that was paid, a delivery fee too. */
export const takeReturnedPart = (line: SaleProduct, quantity: number): SaleProduct =>
  resize(line, quantity, shareOut(line, quantity).carried)

function shareOut(line: SaleProduct, quantity: number): { carried: Carried; ratio: number } {
  const ratio = line.quantity > 0 ? quantity / line.quantity : 1
  const carried: Carried = {}
  for (const field of CARRIED) if (line[field]) carried[field] = roundDecimals(line[field] * ratio, 2)
  return { carried, ratio }
}

function resize(line: SaleProduct, quantity: number, carried: Carried): SaleProduct {
  const { total_promotion = 0, total_vip_discount = 0, total_surcharge = 0 } = carried
  const worth = roundDecimals(getLineGrossCents({ price: line.price, quantity }) / 100 - total_promotion, 2)
  const total_discount = Math.min(carried.total_discount ?? 0, Math.max(0, worth))
  return {
    ...line,
    ...carried,
    quantity,
    total_discount,
    unit_discount: perUnit(total_discount, quantity),
    unit_promotion: perUnit(total_promotion, quantity),
    // Rounded alike, or a part of the VIP discount would stay beside the new one.
    vip_unit_discount: perUnit(total_vip_discount, quantity),
    ...(line.vip_quantity &&
      line.quantity > 0 && { vip_quantity: roundDecimals((line.vip_quantity * quantity) / line.quantity, 3) }),
    unit_surcharge: perUnit(total_surcharge, quantity),
  }
}

/** What belongs to the units that were taken out of a line, so that they carry with the smaller one what it carried before. */
export function takeDifference(line: SaleProduct, smaller: SaleProduct): Carried {
  const difference: Carried = {}
  for (const field of CARRIED) {
    if (line[field]) difference[field] = roundDecimals(line[field] - (smaller[field] ?? 0), 4)
  }
  return difference
}
