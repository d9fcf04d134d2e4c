/*
 * Turns order rows into notices for the cashier: a new order to confirm, a customer's request to
 * answer, or a coupon that still stands. askFood99Questions hands three checks to
 * askOrderQuestions along with the order table; a check yields a notice when its condition holds
 * and false otherwise. The notices share the closing buttons, whose "Ver pedidos" resets the list
 * filter, reloads the list and selects the order. Confirming goes through the integration, which
 * also supplies dispatch and settings.
 */
import { navigateTo } from '@/core/history'
import type { DialogButton } from '@/core/slices/HelperDialog'
import { askOrderQuestions, type OrderNotice } from '@/delivery/order/askOrderQuestions'
import { hasPendingCancelRequest } from '@/delivery/order/customerRequests'
import { isFinalStatus } from '@/delivery/order/listOrders'
import { announceStandingCoupon, hasStandingCoupon } from '@/delivery/order/standingCoupon'
import { db } from '@/helper/Database/database'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import type { Food99OrderRecord } from '@/type/database'
import type { Food99Integration } from './Food99Integration'
import { formatFood99Quantity } from './labels'
import { type Food99Order, food99DisplayId, MERCHANT, normalizeFood99Order } from './normalizeFood99Order'
import { refreshFood99OrderList, updateFood99ManagerScene } from './refreshFood99OrderList'

function closeOrSeeOrders(food99: Food99Integration, row: Food99OrderRecord): DialogButton[] {
  // An order in a final status is looked up under that status; any other uses the empty filter.
  // The row is captured when the notice is built, so a status that changes while the dialog stays
  // open does not alter the filter.
  const seeOrders = () => showOrder(food99, row, isFinalStatus(row.status) ? row.status : '')
  return [
    { text: 'Fechar', icon: 'times', hotkey: 'escape' },
    { text: 'Ver pedidos', color: 'primary', icon: 'list', hotkey: 'enter', onClick: seeOrders },
  ]
}

/** Opens the list of a status with this order selected, whatever was looked up there last. */
async function showOrder({ dispatch }: Food99Integration, row: Food99OrderRecord, orderListFilterStatus: string) {
  // The filter must be set before the refresh, which is given no arguments of its own. Clearing
  // the search keeps an earlier lookup from hiding this order.
  dispatch(updateFood99ManagerScene({ orderListFilterStatus, orderListSearch: '' }))
  await dispatch(refreshFood99OrderList())
  // A selected order that the list lacks is dropped.
  dispatch(updateFood99ManagerScene({ selectedFood99Order: row }))
  // Navigation comes last, so the screen opens with the list loaded and the order selected; if the
  // refresh rejects, it does not open.
  navigateTo('/Food99Manager')
}

/**
 * Both fields are needed: a NEW order whose confirmation is no longer PENDING, for instance
 * EXPIRED, gets no confirm button.
 */
export function awaitsConfirmation({ status, confirmation }: Food99OrderRecord): boolean {
  return status === 'NEW' && confirmation === 'PENDING'
}

/** Asks what 99Food's orders wait for. */
export async function askFood99Questions(food99: Food99Integration): Promise<void> {
  if (!food99.settings.active) return
  // Each check short-circuits to false when its condition fails, so the notice is built only for
  // rows that need it. The coupon condition is asynchronous and must be awaited in parentheses: a
  // bare promise is truthy and would announce a coupon for every row.
  await askOrderQuestions(food99, db.food99order, [
    row => awaitsConfirmation(row) && announceOrder(food99, row),
    row => hasPendingCancelRequest(row) && announceRequest(food99, row, 'o cancelamento'),
    async row => (await hasStandingCoupon(row)) && announceCoupon(food99, row),
  ])
}

/** Shows an order that has just arrived. */
export function announceOrder(food99: Food99Integration, row: Food99OrderRecord): OrderNotice {
  const order = normalizeFood99Order(row.detail, row)
  const confirm = async () => {
    // The success message waits for the confirmation, so a rejected call leaves it unsaid.
    await food99.confirmOrder(row.idfood99order)
    food99.fastMessage(`Pedido <b>${escapeHtml(order.displayId)}</b> confirmado na 99Food.`, 'success')
  }
  const buttons = closeOrSeeOrders(food99, row)
  // An order that needs no confirmation is still announced, with just the two closing buttons.
  if (awaitsConfirmation(row))
    buttons.push({ text: 'Confirmar pedido', color: 'success', icon: 'thumbs-up', onClick: confirm })
  return {
    dialogId: `confirm ${row.idfood99order}`,
    title: `Novo pedido da 99Food: ${order.displayId}`,
    text: summarize(order),
    buttons,
  }
}

/**
 * Builds HTML, so item names and the address, which come from the order, are escaped. An order
 * without a formatted address leaves that block out.
 */
function summarize({ items, total, deliveryType, address }: Food99Order): string {
  return [
    '<b>Produtos:</b><br>',
    ...items.map(item => `${formatFood99Quantity(item)} ${escapeHtml(item.name)}<br>`),
    `<br><b>Total do pedido:</b><br>${formatMoney(total.orderAmount)}`,
    `<br><br><b>Entrega:</b> ${deliveryType === MERCHANT ? 'pela loja' : 'frota da 99'}`,
    address.formatted ? `<br><b>Endereço:</b><br>${escapeHtml(address.formatted)}` : '',
  ].join('')
}

export function announceRequest(
  food99: Food99Integration,
  row: Food99OrderRecord,
  subject: 'o cancelamento' | 'o reembolso',
): OrderNotice {
  // Already escaped and wrapped in markup, so the texts below insert it as it is.
  const number = `<b>${escapeHtml(food99DisplayId(row.detail, row.pickupcode))}</b>`
  const text = `O consumidor pediu ${subject} do pedido ${number} da 99Food.`
  // The subject is part of the id, so a cancellation and a refund request of the same order get
  // different dialogs. The title keeps the article for "o cancelamento" but drops it for the
  // refund.
  return {
    dialogId: `${subject} ${row.idfood99order}`,
    hint: text,
    title: `Consumidor pediu ${subject === 'o cancelamento' ? subject : 'reembolso'}`,
    text: `${text}<br>Responda na tela de pedidos da 99Food (aceitar ou recusar).`,
    buttons: closeOrSeeOrders(food99, row),
  }
}

function announceCoupon(food99: Food99Integration, row: Food99OrderRecord): OrderNotice {
  const order = `<b>${escapeHtml(food99DisplayId(row.detail, row.pickupcode))}</b> da 99Food`
  // The status to filter by comes from announceStandingCoupon through the callback, not from the
  // row as in closeOrSeeOrders.
  return announceStandingCoupon(row, order, status => showOrder(food99, row, status))
}
