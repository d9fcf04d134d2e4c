import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import type { Food99OrderRecord } from '@/type/database'
import type { Food99Integration } from './Food99Integration'
import { formatFood99Quantity } from './labels'
import { type Food99Order, MERCHANT, normalizeFood99Order } from './normalizeFood99Order'

export const CLOSE_OR_SEE_ORDERS: readonly DialogButton[] = [
  { text: 'Fechar', color: 'secondary', icon: 'times', hotkey: 'escape' },
  { text: 'Ver pedidos', color: 'primary', icon: 'list', hotkey: 'enter', onClick: () => navigateTo('/Food99Manager') },
]

export function awaitsConfirmation({ status, confirmation }: Food99OrderRecord): boolean {
  return status === 'NEW' && confirmation === 'PENDING'
}

/** Shows an order that has just arrived. It makes no sound: the arrival rang already. */
export async function dialogNewOrder(food99: Food99Integration, orderId: string): Promise<void> {
  const row = await db.food99order.get(orderId)
  if (!row) return
  const order = normalizeFood99Order(row.detail, row)
  const displayId = escapeHtml(order.displayId)
  const confirm = () =>
    food99.confirmOrder(orderId).then(
      () => food99.fastMessage(`Pedido <b>${displayId}</b> confirmado na 99Food.`, 'success'),
      error => food99.fastMessage(escapeHtml(getErrorMessage(error)), 'danger'),
    )
  const buttons = [...CLOSE_OR_SEE_ORDERS]
  if (awaitsConfirmation(row))
    buttons.push({ text: 'Confirmar pedido', color: 'success', icon: 'thumbs-up', onClick: confirm })
  food99.dispatch(dialogShow({ title: `Novo pedido da 99Food: ${order.displayId}`, text: summarize(order), buttons }))
}

function summarize({ items, total, deliveryType, address }: Food99Order): string {
  return [
    '<b>Produtos:</b><br>',
    ...items.map(item => `${formatFood99Quantity(item)} ${escapeHtml(item.name)}<br>`),
    `<br><b>Total do pedido:</b><br>${formatMoney(total.orderAmount)}`,
    `<br><br><b>Entrega:</b> ${deliveryType === MERCHANT ? 'pela loja' : 'frota da 99'}`,
    address.formatted ? `<br><b>Endereço:</b><br>${escapeHtml(address.formatted)}` : '',
  ].join('')
}
