/** An order can be cancelled after its coupon was issued. The coupon stands until the store cancels that sale too. */

import { db } from '@/helper/Database/database'
import type { OrderRow } from './listOrders'
import type { ShopQuestion } from './ShopQuestions'

export async function hasStandingCoupon({ status, iddocument }: OrderRow): Promise<boolean> {
  if (status !== 'CANCELLED' || !iddocument) return false
  return (await db.document.get(iddocument))?.status === 'active'
}

export async function filterStandingCoupons<Row extends OrderRow>(rows: readonly Row[]): Promise<Row[]> {
  const areStanding = await Promise.all(rows.map(hasStandingCoupon))
  return rows.filter((_, index) => areStanding[index])
}

/** `order` is markup such as "1001 do iFood". */
export function announceStandingCoupon(orderId: string, order: string, seeOrder: () => Promise<void>): ShopQuestion {
  const text = `O pedido ${order} foi cancelado, mas o cupom fiscal dele continua valendo.`
  return {
    key: `coupon ${orderId}`,
    notice: text,
    title: 'Pedido cancelado com cupom fiscal',
    text: `${text}<br>Cancele o cupom pela tela de pedidos.`,
    canWait: true,
    buttons: [
      { text: 'Fechar', icon: 'times', hotkey: 'escape' },
      { text: 'Ver pedido', color: 'primary', icon: 'list', hotkey: 'enter', onClick: seeOrder },
    ],
  }
}
