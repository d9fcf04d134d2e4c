/*
 * Runs one event pass at a time for a restaurant: polls iFood, applies the events oldest first to
 * db.ifoodorder, asks about new orders, then acknowledges what was handled. Acknowledging comes
 * last, so an event whose handling failed is sent again. The integration object carries the state
 * that outlives a pass: the running promise and the ids of orders already answered.
 */
import { getAgeInHours } from '@/delivery/order/stuckOrders'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney } from '@/helper/Function/numbers'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { escapeHtml } from '@/helper/Function/text'
import { describeEvent } from './describeEvent'
import { fetchOrderDetailByMode, updateOrderDetail } from './fetchOrderDetail'
import type { IFoodEvent, IFoodIntegration } from './IFoodIntegration'
import { readIFoodDetail } from './IFoodOrderDetail'
import { formatIFoodQuantity } from './labels'
import { printIFoodOrder } from './printIFoodOrder'
import { storeNewOrder } from './storeNewOrder'

/** Fetches iFood's events, applies and acknowledges them. Whoever calls during a pass shares that pass. */
export function checkNewEvents(ifood: IFoodIntegration): Promise<void> {
  // The promise is cleared after success and failure alike; otherwise one failed poll would be
  // handed to every later caller. Callers that share a pass also share its error.
  ifood.runningEventPass ??= runCheckNewEvents(ifood).finally(() => {
    ifood.runningEventPass = null
  })
  return ifood.runningEventPass
}

/** After an action of the operator, which succeeded whatever becomes of this pass. */
export function checkEventsAfterAction(ifood: IFoodIntegration): Promise<void> {
  return checkNewEvents(ifood).catch(error => ifood.logSynchronizationFailure(error))
}

async function runCheckNewEvents(ifood: IFoodIntegration): Promise<void> {
  if (!ifood.settings.active || ifood.isCloudManaged()) return
  // An unreadable date counts as 0 and sorts first. NaN would leave the comparison without a
  // usable result.
  const timeOf = (event: IFoodEvent) => Date.parse(event.createdAt) || 0
  const events = (await ifood.apiEventsPolling()).sort((a, b) => timeOf(a) - timeOf(b))
  if (events.length) ifood.log(`Evento recebido: ${JSON.stringify(events)}`)

  // Read before the events are applied: an order that arrives in this pass is asked about by
  // receiveNewOrder, and askAgain must not raise it a second time.
  const knownIds = await db.ifoodorder.where({ status: 'PLACED' }).primaryKeys()
  const handledIds = await applyEvents(ifood, events)
  await askAgain(ifood, knownIds)
  // If askAgain throws, this is not reached and all events come again, which applyEvent has to
  // bear.
  if (handledIds.length) await ifood.apiEventsAcknowledgment(handledIds)
  await ifood.dispatch(saveSettings({ ifood: { lastSynchronization: trustedNow().toISOString() } }))
}

/** Answers the ids to acknowledge. After a failure the later events of that order wait too; all come again. */
async function applyEvents(ifood: IFoodIntegration, events: readonly IFoodEvent[]): Promise<string[]> {
  const handledIds: string[] = []
  const failedOrders = new Set<string | null>()
  for (const event of events) {
    // Neither applied nor acknowledged. An event that names no store is taken as this store's.
    if (event.merchantId && event.merchantId !== ifood.settings.merchantId) {
      ifood.log(`Evento ${event.id} ignorado: pertence a outra loja (${event.merchantId})`)
      continue
    }
    // Keeps the order of events within one order. If A1 fails, B1 succeeds and A2 follows, only B1
    // is acknowledged, and A1 and A2 return together.
    if (failedOrders.has(event.orderId)) continue
    try {
      await applyEvent(ifood, event)
      // Also reached for events that changed nothing, such as a repeated PLACED, so that they are
      // acknowledged too.
      handledIds.push(event.id)
    } catch (error) {
      failedOrders.add(event.orderId)
      ifood.logSynchronizationFailure(error)
    }
  }
  return handledIds
}

async function applyEvent(ifood: IFoodIntegration, event: IFoodEvent): Promise<void> {
  const { orderId, fullCode } = event
  if (!orderId) return
  const row = await db.ifoodorder.get(orderId)
  if (fullCode === 'PLACED') {
    if (!row) await receiveNewOrder(ifood, orderId)
    return
  }
  // An old event may come again, and a cancelled order stays cancelled.
  if (!row || row.status === 'CANCELLED') return
  if (fullCode === 'ORDER_PATCHED') await updateOrderDetail(ifood, orderId)
  if (fullCode === 'CONFIRMED') {
    // A failed refresh is only logged here, so the confirmation still gets applied. For
    // ORDER_PATCHED the new detail is the whole point, so there a failure leaves the event
    // unacknowledged.
    await updateOrderDetail(ifood, orderId).catch(error =>
      ifood.log(`Falha ao atualizar detalhes no CONFIRMED de ${orderId}: ${getErrorMessage(error)}`),
    )
  }
  const { changes, toast, dialog } = describeEvent(ifood, event, readIFoodDetail(row.detail).displayId)
  if (changes) await db.ifoodorder.update(orderId, changes)
  // The store's cancellation failed, so the order is unanswered again. If it is still PLACED,
  // askAgain can raise it.
  if (fullCode === 'CANCELLATION_REQUEST_FAILED') ifood.answeredOrderIds.delete(orderId)
  if (toast) ifood.fastMessage(...toast)
  if (dialog) ifood.dialog(dialog)
}

async function receiveNewOrder(ifood: IFoodIntegration, orderId: string): Promise<void> {
  // If fetching fails, no row exists yet, so the repeated PLACED event starts over.
  if (await storeNewOrder(orderId, await fetchOrderDetailByMode(ifood, orderId))) await askAbout(ifood, [orderId])
}

/** iFood cancels within minutes what nobody answers: after a quarter of an hour an order has missed its event. */
async function askAgain(ifood: IFoodIntegration, knownIds: readonly string[]): Promise<void> {
  const placed = await db.ifoodorder.where({ status: 'PLACED' }).toArray()
  const { HelperDialog, HelperIFood } = ifood.getState()
  const questions = HelperDialog.dialogs.map(({ dialogId }) => dialogId)
  // Open dialogs count by their id, which for a new order is the bare order id. The order whose
  // cancellation reason is being asked for counts as well.
  const askedIds = [...questions, HelperIFood.orderIdToRequestCancellation, ...ifood.answeredOrderIds]
  const isOpen = (orderId: string) => knownIds.includes(orderId) && !askedIds.includes(orderId)
  // 0.25 hours are 15 minutes: an order of 12 minutes (0.2) is asked about again, one of 18
  // minutes (0.3) is not.
  const orderIds = placed.filter(row => getAgeInHours(row) < 0.25).map(({ idifoodorder }) => idifoodorder)
  await askAbout(ifood, orderIds.filter(isOpen))
}

/** A sale that is open is not interrupted: its operator is told. */
async function askAbout(ifood: IFoodIntegration, orderIds: readonly string[]): Promise<void> {
  // Without this an open sale would get the message in each pass, even with no order waiting.
  if (orderIds.length === 0) return
  if (ifood.getState().SceneSale.saleInitialized) {
    const text = 'Novo pedido do iFood aguardando confirmação na tela <b>Pedidos do iFood</b>.'
    // One message stands for all the orders. They stay PLACED, so askAgain can open their dialogs
    // once the sale is closed.
    ifood.fastMessage(text, 'warning', NEW_ORDER_MS, 'newIFoodOrder')
  } else for (const orderId of orderIds) await dialogOrderConfirmation(ifood, orderId)
}

const NEW_ORDER_MS = 10_000

/** Asks whether the store takes a new order. */
export async function dialogOrderConfirmation(ifood: IFoodIntegration, orderId: string): Promise<void> {
  const { items, total, orderType, delivery } = readIFoodDetail((await db.ifoodorder.get(orderId))?.detail)
  const { streetName, streetNumber, neighborhood, city } = delivery.deliveryAddress
  const address = escapeHtml(`${streetName}, ${streetNumber} - ${neighborhood} - ${city}`)
  const text = [
    '<b>Produtos:</b><br>',
    ...items.map(({ quantity, name }) => `${formatIFoodQuantity(quantity)}x ${escapeHtml(name)}<br>`),
    `<br><b>Total do pedido:</b><br>${formatMoney(total.orderAmount)}<br><br>`,
    orderType === 'TAKEOUT' ? '<b>Retirada no local</b>' : `<b>Endereço:</b><br>${address}`,
  ].join('')
  // A refused confirmation throws before anything is printed. The pass at the end fetches what
  // iFood reports about the order without waiting for the next poll.
  const confirm = async () => {
    await ifood.apiConfirmOrder(orderId)
    if (ifood.settings.autoPrintOrderOnConfirm) await printIFoodOrder(ifood, orderId)
    await checkEventsAfterAction(ifood)
  }
  // The dialog id must stay the bare order id: answerOrder removes the dialog by it, and askAgain
  // recognizes an open question by it.
  ifood.dialog({
    dialogId: orderId,
    title: 'Confirmar o pedido no iFood?',
    text,
    buttons: [
      {
        text: 'Cancelar',
        color: 'danger',
        icon: 'thumbs-down',
        hotkey: 'escape',
        onClick: () => ifood.dialogRequestCancellation(orderId),
      },
      { text: 'Confirmar pedido', color: 'success', icon: 'thumbs-up', hotkey: 'enter', onClick: confirm },
    ],
  })
}
