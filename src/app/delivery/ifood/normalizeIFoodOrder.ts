/*
 * Maps iFood's order detail to the DeliveryOrder shape that both marketplaces share, adding the
 * kitchen note to each item and the discount on the delivery fee.
 */
import { buildKitchenNote } from '@/delivery/order/buildKitchenNote'
import type { DeliveryOrder } from '@/delivery/order/DeliveryOrder'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { readIFoodDetail } from './IFoodOrderDetail'

export function normalizeIFoodOrder(detail: unknown): DeliveryOrder {
  const { id, displayId, items, total, benefits, customer, customerAdjustedItems } = readIFoodDetail(detail)
  // Benefits of 5 on DELIVERY_FEE and 3 on another target give 5. The sum is rounded to cents
  // below, since adding fractions leaves binary remainders.
  const onDeliveryFee = sumBy(benefits, benefit => (benefit.target === 'DELIVERY_FEE' ? benefit.value : 0))
  return {
    provider: 'ifood',
    id,
    displayId,
    items: items.map(item => ({ ...item, note: buildKitchenNote(item.options, item.observations) })),
    total: { ...total, orderAmount: total.orderAmount ?? 0 },
    benefitsOnDeliveryFee: roundDecimals(onDeliveryFee, 2),
    customer,
    requiresReview: customerAdjustedItems,
    reviewMessage: 'O cliente alterou o pedido. Confira os itens e o valor antes de finalizar o cupom.',
  }
}
