import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'

/** What a bill gave or charged on a line was settled with that bill. */
const NO_ADJUSTMENTS = {
  unit_discount: 0,
  total_discount: 0,
  unit_surcharge: 0,
  total_surcharge: 0,
  unit_promotion: 0,
  total_promotion: 0,
  prorated_service_fee: 0,
}

/**
 * What a comanda holds beyond every list of its lines that the cashier has seen. Products are counted, since a waiter's
 * unit may have gone into an old line, and the Portal may give saved lines new ids; the earlier lines count as seen.
 */
export function findUnbilledLines(lines: readonly SaleProduct[], ...seen: (readonly SaleProduct[])[]): SaleProduct[] {
  const ordered = lines.filter(line => !line.cancelled)
  return ordered.flatMap((line, index) => {
    const count = (list: readonly SaleProduct[]) =>
      sumBy(list, other => (other.idproduct === line.idproduct && !other.cancelled ? other.quantity : 0))
    const beyond = roundDecimals(count(ordered.slice(0, index + 1)) - Math.max(...seen.map(count)), 3)
    if (beyond <= 0) return []
    return beyond < line.quantity ? [{ ...line, ...NO_ADJUSTMENTS, quantity: beyond }] : [line]
  })
}
