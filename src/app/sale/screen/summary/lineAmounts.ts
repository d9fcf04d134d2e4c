import { roundDecimals } from '@/helper/Function/numbers'
import { getDiscountWithoutCombo } from '@/payment/pricing/comboLines'
import type { SaleProduct } from '@/type/SaleProduct'
import {
  type SaleStatus,
  STATUS_WAITING_PRODUCT_DISCOUNT_VALUE,
  STATUS_WAITING_PRODUCT_SURCHARGE_VALUE,
} from '@/type/sale'

const toMoney = (value: number) => roundDecimals(value, 2)

/**
 * What a row says of its line's money; a value that is just being typed is left out. Each amount is rounded by itself, as
 * the sale adds it up: else a weighed line could show a cent that nobody pays.
 */
export function getLineAmounts(line: SaleProduct, typingStatus: SaleStatus | null = null) {
  const quantity = line.quantity || 0
  const isTypingDiscount = typingStatus === STATUS_WAITING_PRODUCT_DISCOUNT_VALUE
  const isTypingSurcharge = typingStatus === STATUS_WAITING_PRODUCT_SURCHARGE_VALUE
  const discount = isTypingDiscount ? 0 : toMoney(quantity * (line.unit_discount ?? 0))
  const surcharge = isTypingSurcharge ? 0 : toMoney(quantity * (line.unit_surcharge ?? 0))
  const vipDiscount = line.total_vip_discount ?? 0
  // The VIP discount is a part of the promotion.
  const promotion = Math.max(vipDiscount, toMoney(line.total_promotion ?? quantity * (line.unit_promotion ?? 0)))
  return {
    discount: getDiscountWithoutCombo(line, discount),
    vipDiscount,
    surcharge: Math.max(0, surcharge - (line.prorated_delivery_fee ?? 0)),
    // The surcharge stands apart and is no part of the line's own total.
    total: toMoney(toMoney(quantity * line.price) - discount - promotion),
  }
}

/** The same for the lines of one combo, whose total includes the surcharge. */
export function getComboAmounts(lines: readonly SaleProduct[]) {
  let discount = 0
  let total = 0
  for (const line of lines) {
    const amounts = getLineAmounts(line)
    discount += amounts.discount
    total += amounts.total + amounts.surcharge
  }
  return { discount, total }
}
