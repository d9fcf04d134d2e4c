/** An order can be cancelled or changed after its coupon was issued. The coupon stands until the store cancels that sale too. */

import { normalizeFood99Order } from '@/delivery/food99/normalizeFood99Order'
import { normalizeIFoodOrder } from '@/delivery/ifood/normalizeIFoodOrder'
import { db } from '@/helper/Database/database'
import { formatMoney } from '@/helper/Function/numbers'
import type { OrderNotice } from './askOrderQuestions'
import { isSameAmount } from './isSameAmount'
import { getOrderId, isFinalStatus, type OrderRow } from './listOrders'

export const getOrderAmount = (row: OrderRow) =>
  ('idifoodorder' in row ? normalizeIFoodOrder(row.detail) : normalizeFood99Order(row.detail, row)).total.orderAmount

/** The customer takes more or less than its sale was made of. */
export function hasNewAmount(row: OrderRow): boolean {
  return typeof row.billedamount === 'number' && !isSameAmount(row.billedamount, getOrderAmount(row))
}

export async function hasStandingCoupon(row: OrderRow): Promise<boolean> {
  const { status, iddocument } = row
  if (!iddocument || !(status === 'CANCELLED' || hasNewAmount(row))) return false
  const coupon = await db.document.get(iddocument)
  // Whoever reviewed the order on the sale scene may have followed its customer by hand.
  const isFollowed = status !== 'CANCELLED' && isSameAmount(coupon?.total_document, getOrderAmount(row))
  return coupon?.status === 'active' && !isFollowed
}

/** `order` is markup such as "1001 do iFood"; `seeOrder` opens the list of a status with this order selected. */
export function announceStandingCoupon(
  row: OrderRow,
  order: string,
  seeOrder: (orderListFilterStatus: string) => Promise<void>,
): OrderNotice {
  const { status, billedamount } = row
  const isCancelled = status === 'CANCELLED'
  const amount = formatMoney(getOrderAmount(row))
  const text = isCancelled
    ? `O pedido ${order} foi cancelado, mas o cupom fiscal dele continua valendo.`
    : `O pedido ${order} passou de ${formatMoney(billedamount)} para ${amount} depois do cupom fiscal.`
  return {
    dialogId: `coupon ${getOrderId(row)} ${isCancelled ? '' : amount}`,
    hint: text,
    title: isCancelled ? 'Pedido cancelado com cupom fiscal' : 'Pedido alterado depois do cupom fiscal',
    text: `${text}<br>Cancele o cupom pela tela de pedidos${isCancelled ? '' : ' e gere outro'}.`,
    buttons: [
      { text: 'Fechar', icon: 'times', hotkey: 'escape' },
      {
        text: 'Ver pedido',
        color: 'primary',
        icon: 'list',
        hotkey: 'enter',
        onClick: () => seeOrder(isFinalStatus(status) ? status : ''),
      },
    ],
  }
}
