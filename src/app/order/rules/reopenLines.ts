import { roundDecimals } from '@/helper/Function/numbers'
import { VIP_LABEL } from '@/payment/pricing/vipPrices'
import { perUnit } from '@/sale/totals/perUnit'
import { toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'

/**
 * The lines of a presale that was on its way to payment before: its bill was printed, or a part was paid. The payment
 * gives its promotions and its club's discounts anew, also for what was ordered since; left on the lines, they would be
 * given twice. The same goes for the service fee where it comes again, or is not due now.
 */
export function reopenLines(lines: readonly SaleProduct[], feeComesAgain: boolean): SaleProduct[] {
  return lines.map(line => withoutClubDiscount(withoutPromotions(feeComesAgain ? withoutServiceFee(line) : line)))
}

/** A promotion without a name is not one of ours; Verantis takes its benefit back itself. A VIP price belongs to the items. */
export function withoutPromotions(line: SaleProduct): SaleProduct {
  if (!line.applied_promotions || line.verantis_benefit_applied) return line
  const vip = line.total_vip_discount ?? 0
  // What a recorded payment earned stays.
  const total = (line.prorated_paymentmethod_discount ?? 0) + vip
  return {
    ...line,
    total_promotion: total,
    unit_promotion: perUnit(total, line.quantity),
    promotion_applied: 0,
    applied_promotions: vip > 0 ? VIP_LABEL : null,
  }
}

function withoutClubDiscount(line: SaleProduct): SaleProduct {
  const ofSale = toCents(line.clubSaleDiscount)
  const ofClub = toCents(line.clubDiscount) + ofSale
  if (ofClub === 0) return line
  const total = Math.max(0, toCents(line.total_discount) - ofClub) / 100
  return {
    ...line,
    total_discount: total,
    unit_discount: perUnit(total, line.quantity),
    prorated_discount: Math.max(0, toCents(line.prorated_discount) - ofSale) / 100,
    clubDiscount: 0,
    clubSaleDiscount: 0,
  }
}

function withoutServiceFee(line: SaleProduct): SaleProduct {
  if (!line.prorated_service_fee) return line
  const total = Math.max(0, roundDecimals(line.total_surcharge - line.prorated_service_fee, 4))
  return {
    ...line,
    total_surcharge: total,
    unit_surcharge: perUnit(total, line.quantity),
    prorated_surcharge: 0,
    prorated_surcharge_percent: false,
    prorated_service_fee: 0,
  }
}
