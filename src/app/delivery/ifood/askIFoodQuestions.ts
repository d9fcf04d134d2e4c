/*
 * Turns stored iFood orders into notices for the operator: a new order to confirm, a customer's
 * cancellation to accept or deny, a standing coupon to look at. The builders read rows of
 * db.ifoodorder and are handed with that table to askOrderQuestions. Building a notice sends
 * nothing to iFood; the button handlers do that through confirmOrder or the integration.
 */
import { navigateTo } from '@/core/history'
import { HelperIFood } from '@/core/slices/HelperIFood'
import { askOrderQuestions, type OrderNotice, type OrderQuestion } from '@/delivery/order/askOrderQuestions'
import { hasPendingCancelRequest, parseRequest, withAnswer } from '@/delivery/order/customerRequests'
import { announceStandingCoupon, hasStandingCoupon } from '@/delivery/order/standingCoupon'
import { db } from '@/helper/Database/database'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import type { IFoodOrderRecord } from '@/type/database'
import { confirmOrder } from './confirmOrder'
import type { IFoodIntegration } from './IFoodIntegration'
import { type IFoodOrderDetail, readIFoodDetail } from './IFoodOrderDetail'
import { formatIFoodQuantity, formatIFoodSchedule } from './labels'
import { refreshIFoodOrderList, updateIFoodManagerScene } from './refreshIFoodOrderList'

/** Asks what iFood's orders wait for. A grocery confirms them on the manager scene. */
export async function askIFoodQuestions(ifood: IFoodIntegration): Promise<void> {
  if (!ifood.settings.active) return
  // An entry gives false where its condition fails, otherwise a notice. The conditions are
  // independent: a PLACED order of a restaurant whose customer also asks to cancel meets the first
  // two.
  const questions: OrderQuestion<IFoodOrderRecord>[] = [
    row => row.status === 'PLACED' && !ifood.isCloudManaged() && askToConfirm(ifood, row),
    row => hasPendingCancelRequest(row) && askAboutCancellation(ifood, row),
    async row => (await hasStandingCoupon(row)) && announceCoupon(ifood, row),
  ]
  // The end of the delivery window counts here, not its start. It is null where the detail has
  // none.
  const getWantedTime = ({ detail }: IFoodOrderRecord) => readIFoodDetail(detail).schedule.deliveryDateTimeEnd
  await askOrderQuestions(ifood, db.ifoodorder, questions, getWantedTime)
}

/**
 * The word before the order id keeps this dialog apart from the cancellation dialog of the same
 * order.
 */
function askToConfirm(ifood: IFoodIntegration, { idifoodorder: orderId, detail }: IFoodOrderRecord): OrderNotice {
  return {
    dialogId: `confirm ${orderId}`,
    hint: 'Novo pedido do iFood aguardando confirmação na tela <b>Pedidos do iFood</b>.',
    title: 'Confirmar o pedido no iFood?',
    text: summarize(readIFoodDetail(detail)),
    buttons: [
      {
        text: 'Cancelar',
        color: 'danger',
        icon: 'thumbs-down',
        hotkey: 'escape',
        // Refuses nothing yet: the order is cancelled only after a reason is given in the dialog
        // this opens.
        onClick: () => dialogRequestCancellation(ifood, orderId),
      },
      {
        text: 'Confirmar pedido',
        color: 'success',
        icon: 'thumbs-up',
        hotkey: 'enter',
        onClick: () => confirmOrder(ifood, orderId),
      },
    ],
  }
}

/**
 * Answers HTML, so item names and the address are escaped while the tags stay. Join writes null
 * and undefined as empty text, so without a schedule the text starts with the products.
 */
function summarize(detail: IFoodOrderDetail): string {
  const { items, total, orderType } = detail
  const { streetName, streetNumber, neighborhood, city } = detail.delivery.deliveryAddress
  const schedule = formatIFoodSchedule(detail)
  const address = escapeHtml(`${streetName}, ${streetNumber} - ${neighborhood} - ${city}`)
  return [
    schedule && `<b>Agendamento:</b><br>${schedule}<br><br>`,
    '<b>Produtos:</b><br>',
    ...items.map(item => `${formatIFoodQuantity(item.quantity)}x ${escapeHtml(item.name)}<br>`),
    `<br><b>Total do pedido:</b><br>${formatMoney(total.orderAmount)}<br><br>`,
    orderType === 'TAKEOUT' ? '<b>Retirada no local</b>' : `<b>Endereço:</b><br>${address}`,
  ].join('')
}

/** Opens the dialog that asks why the store cancels the order. */
export function dialogRequestCancellation(ifood: IFoodIntegration, orderId: string): void {
  ifood.dispatch(HelperIFood.updateReducer({ orderIdToRequestCancellation: orderId }))
}

export function askAboutCancellation(
  ifood: IFoodIntegration,
  { idifoodorder: orderId, detail, cancelrequest }: IFoodOrderRecord,
): OrderNotice {
  const number = `<b>${escapeHtml(readIFoodDetail(detail).displayId)}</b>`
  // Each reason is escaped before the join, because the line breaks put between them must stay
  // markup.
  const reason = parseRequest(cancelrequest).reasons.map(({ description }) => escapeHtml(description))
  return {
    dialogId: `cancellation ${orderId}`,
    hint: `O cliente cancelou o pedido ${number} do iFood. Responda na tela <b>Pedidos do iFood</b>.`,
    title: 'Cliente cancelou pedido',
    text: `O pedido ${number} foi cancelado pelo cliente.<br>Motivo: ${reason.join('<br>')}<br><br>Você pode aceitar ou negar o cancelamento.<br>Caso seja negado, o iFood decidirá se o pedido será cancelado ou não.`,
    buttons: [
      {
        text: 'Negar ',
        color: 'danger',
        icon: 'thumbs-down',
        onClick: () => answerCancellation(ifood, orderId, false),
      },
      {
        text: 'Aceitar cancelamento',
        color: 'success',
        icon: 'thumbs-up',
        onClick: () => answerCancellation(ifood, orderId, true),
      },
    ],
  }
}

async function answerCancellation(ifood: IFoodIntegration, orderId: string, isAccepted: boolean): Promise<void> {
  // iFood hears the answer first. If that call fails it throws, and the row keeps its open
  // request; in the other order the row would show an answer that iFood never got.
  await (isAccepted ? ifood.apiAcceptCancellation(orderId) : ifood.apiDenyCancellation(orderId))
  await db.ifoodorder.update(orderId, { cancelrequest: withAnswer(null, isAccepted) })
  await ifood.dispatch(refreshIFoodOrderList())
}

function announceCoupon({ dispatch }: IFoodIntegration, row: IFoodOrderRecord): OrderNotice {
  const order = `<b>${escapeHtml(readIFoodDetail(row.detail).displayId)}</b> do iFood`
  return announceStandingCoupon(row, order, async orderListFilterStatus => {
    // The filter is set and the search emptied before the refresh, so that an old search doesn't
    // keep the order out of the list.
    dispatch(updateIFoodManagerScene({ orderListFilterStatus, orderListSearch: '' }))
    await dispatch(refreshIFoodOrderList())
    // A selected order that the list lacks is dropped.
    dispatch(updateIFoodManagerScene({ selectedIFoodOrder: row }))
    navigateTo('/IFoodManager')
  })
}
