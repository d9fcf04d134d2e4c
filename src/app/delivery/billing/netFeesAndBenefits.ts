import type { DeliveryOrder } from '@/delivery/order/DeliveryOrder'
import { toCents } from '@/sale/totals/splitCents'

/**
 * An order's fees and benefits as one surcharge and one discount, in reais. Benefits that are aimed at the delivery fee,
 * or exceed the goods, cancel fees instead of discounting the goods.
 */
export function netFeesAndBenefits(
  { total, benefitsOnDeliveryFee }: Pick<DeliveryOrder, 'total' | 'benefitsOnDeliveryFee'>,
  goods: number,
  sumDiscountsOnSale: boolean,
): { surcharge: number; discount: number } {
  const fees = toCents(total.deliveryFee + total.additionalFees)
  const benefits = sumDiscountsOnSale ? toCents(total.benefits) : 0
  const onFee = Math.min(toCents(benefitsOnDeliveryFee), benefits, fees)
  const beyondGoods = Math.max(benefits - onFee - toCents(goods), 0)
  const offset = Math.min(onFee + beyondGoods, fees)
  return { surcharge: (fees - offset) / 100, discount: (benefits - offset) / 100 }
}
