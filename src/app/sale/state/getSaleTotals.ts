import { sumBy } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { countPieces } from '@/helper/Function/product/units'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** The lines with their totals filled in, and what they and the payments add up to. */
export function getSaleTotals({ productList, paymentList }: Pick<SceneSaleState, 'productList' | 'paymentList'>) {
  const lines = productList.every(hasTotals) ? productList : productList.map(fillLineTotals)
  return { productList: lines, ...addUpSale(lines, paymentList) }
}

const read = (value: unknown) => (typeof value === 'number' ? value : (parseNumber(value) ?? 0))

const hasTotals = ({ total_discount, total_surcharge, total_promotion }: SaleProduct) =>
  total_discount != null && total_surcharge != null && total_promotion != null

/** Lines come with totals or with values per unit; every split needs the totals. */
function fillLineTotals(line: SaleProduct): SaleProduct {
  if (hasTotals(line)) return line
  const totalOf = (unitValue: unknown) => roundDecimals(read(line.quantity) * read(unitValue), 4)
  return {
    ...line,
    total_discount: line.total_discount ?? totalOf(line.unit_discount),
    total_surcharge: line.total_surcharge ?? totalOf(line.unit_surcharge),
    total_promotion: line.total_promotion ?? totalOf(line.unit_promotion),
  }
}

type LineTotal =
  | 'total_discount'
  | 'total_surcharge'
  | 'total_promotion'
  | 'total_vip_discount'
  | 'prorated_delivery_fee'
  | 'prorated_service_fee'

/**
 * Each line is rounded by itself, as the customer reads it on the coupon; the totals are rounded once, at the end. What
 * remains and the change are measured against the total that was shown: half a cent on the lines must not turn up there.
 */
function addUpSale(productList: readonly SaleProduct[], paymentList: readonly SalePayment[]): Partial<SceneSaleState> {
  const lines = productList.filter(line => !line.cancelled)
  const sum = (field: LineTotal) => sumBy(lines, line => roundDecimals(read(line[field]), 4))

  const items = sumBy(lines, line => roundDecimals(read(line.price) * read(line.quantity), 2))
  const discount = sum('total_discount')
  const surcharge = sum('total_surcharge')
  const promotion = sum('total_promotion')
  const totalFinal = roundDecimals(items + (surcharge - discount - promotion), 2)
  const received = sumBy(paymentList, payment => read(payment.received))
  const pieces = sumBy(lines, line => countPieces(read(line.quantity), line.product_unit ?? line.unit))
  return {
    totalItems: roundDecimals(items, 2),
    totalDiscount: roundDecimals(discount, 4),
    totalSurcharge: roundDecimals(surcharge, 4),
    totalPromotion: roundDecimals(promotion, 4),
    totalVipDiscount: roundDecimals(sum('total_vip_discount'), 4),
    totalDeliveryFee: roundDecimals(sum('prorated_delivery_fee'), 4),
    totalServiceFee: roundDecimals(sum('prorated_service_fee'), 4),
    totalFinal,
    totalReceived: roundDecimals(received, 2),
    totalRemaining: roundDecimals(Math.max(0, totalFinal - received), 2),
    totalChange: roundDecimals(Math.max(0, received - totalFinal), 2),
    totalQuantity: pieces,
  }
}
