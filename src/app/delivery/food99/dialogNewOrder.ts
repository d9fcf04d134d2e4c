/*
 * Puts a new order in the dialog queue as a summary of products, total, delivery and address. The
 * row is normalized first, and the text and the confirm action both draw on that result. The
 * confirm button is added only while the order awaits confirmation; confirming calls the
 * integration and then shows a short message.
 */
import { navigateTo } from '@/core/history'
import { type DialogRequest, dialogShow } from '@/core/slices/dialogQueue'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import type { Food99OrderRecord } from '@/type/database'
import type { Food99Integration } from './Food99Integration'
import { formatFood99Quantity } from './labels'
import { MERCHANT, normalizeFood99Order } from './normalizeFood99Order'

export const CLOSE_OR_SEE_ORDERS: NonNullable<DialogRequest['buttons']> = [
  { text: 'Fechar', color: 'secondary', icon: 'times', hotkey: 'escape' },
  {
    text: 'Ver pedidos',
    color: 'primary',
    icon: 'list',
    hotkey: 'enter',
    // Just navigates: the filter, search and selection of the orders screen stay as they were.
    onClick: () => navigateTo('/Food99Manager'),
  },
]

export function awaitsConfirmation({ status, confirmation }: Food99OrderRecord): boolean {
  return status === 'NEW' && confirmation === 'PENDING'
}

/** Shows an order that has just arrived. */
export function dialogNewOrder(food99: Food99Integration, row: Food99OrderRecord): void {
  const { displayId, items, total, deliveryType, address } = normalizeFood99Order(row.detail, row)
  const confirm = async () => {
    // A rejected confirmation skips the message below, so success is not announced for an order
    // that was not confirmed.
    await food99.confirmOrder(row.idfood99order)
    food99.fastMessage(`Pedido <b>${escapeHtml(displayId)}</b> confirmado na 99Food.`, 'success')
  }
  // The dialog text is HTML, hence the escaping of names and address; the title uses the plain
  // displayId.
  const text = [
    '<b>Produtos:</b><br>',
    ...items.map(item => `${formatFood99Quantity(item)} ${escapeHtml(item.name)}<br>`),
    `<br><b>Total do pedido:</b><br>${formatMoney(total.orderAmount)}`,
    `<br><br><b>Entrega:</b> ${deliveryType === MERCHANT ? 'pela loja' : 'frota da 99'}`,
    address.formatted ? `<br><b>Endereço:</b><br>${escapeHtml(address.formatted)}` : '',
  ].join('')
  // The const assertion keeps 'success' and 'thumbs-up' as literal types; widened to string they
  // might not fit the button type.
  const confirmation = { text: 'Confirmar pedido', color: 'success', icon: 'thumbs-up', onClick: confirm } as const
  food99.dispatch(
    dialogShow({
      title: `Novo pedido da 99Food: ${displayId}`,
      text,
      buttons: [...CLOSE_OR_SEE_ORDERS, ...(awaitsConfirmation(row) ? [confirmation] : [])],
    }),
  )
}
