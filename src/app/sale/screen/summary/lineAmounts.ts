import { getDiscountWithoutCombo } from '@/payment'
import type { SaleProduct } from '@/type/SaleProduct'
import {
  type SaleStatus,
  STATUS_WAITING_PRODUCT_DISCOUNT_VALUE,
  STATUS_WAITING_PRODUCT_SURCHARGE_VALUE,
} from '@/type/sale'

/** What a row says of its line's money; a value that is just being typed is left out. */
export function getLineAmounts(line: SaleProduct, typingStatus: SaleStatus | null = null) {
  const quantity = line.quantity || 0
  const isTypingDiscount = typingStatus === STATUS_WAITING_PRODUCT_DISCOUNT_VALUE
  const isTypingSurcharge = typingStatus === STATUS_WAITING_PRODUCT_SURCHARGE_VALUE
  const unitDiscount = isTypingDiscount ? 0 : (line.unit_discount ?? 0)
  const unitSurcharge = isTypingSurcharge ? 0 : (line.unit_surcharge ?? 0)
  const vipDiscount = line.total_vip_discount ?? 0
  return {
    discount: getDiscountWithoutCombo(line, quantity * unitDiscount),
    vipDiscount,
    surcharge: Math.max(0, quantity * unitSurcharge - (line.prorated_delivery_fee ?? 0)),
    // The surcharge stands apart and is no part of the line's own total.
    total: quantity * line.price - quantity * unitDiscount - vipDiscount,
  }
}

/** The same for the lines of one combo, whose total includes the surcharge. */
export function getComboAmounts(lines: readonly SaleProduct[]) {
  let discount = 0
  let total = 0
  for (const line of lines) {
    const { quantity, price, unit_discount = 0, unit_surcharge = 0, prorated_delivery_fee = 0 } = line
    discount += getDiscountWithoutCombo(line, quantity * unit_discount)
    total += quantity * (price - unit_discount + unit_surcharge) - prorated_delivery_fee
  }
  return { discount, total }
}
