import * as v from 'valibot'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { hasPendingCancelRequest, hasPendingRefundRequest } from '@/delivery/order/customerRequests'
import { isFinalStatus } from '@/delivery/order/listOrders'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { isRecord } from '@/helper/Function/json'
import { flag, recordOf, text, textOrNull } from '@/helper/Function/lenientFields'
import { playSound } from '@/helper/Function/playSound'
import { escapeHtml } from '@/helper/Function/text'
import { ORDER_LIFE_MS } from '@/order/production/orderOfMarketplace'
import type { Food99OrderRecord } from '@/type/database'
import { CLOSE_OR_SEE_ORDERS, dialogNewOrder } from './dialogNewOrder'
import { createFood99Instance, type Food99Integration } from './Food99Integration'
import { linkFood99Document } from './linkFood99Document'
import { food99DisplayId, normalizeFood99Order } from './normalizeFood99Order'
import { printFood99Order } from './printFood99Order'

const MESSAGE_MS = 10_000

const jsonText = v.fallback(v.nullable(v.pipe(v.custom<object>(isRecord), v.stringifyJson())), null)

const News = recordOf({
  orderId: textOrNull,
  status: textOrNull,
  confirmation: textOrNull,
  confirmationDeadline: textOrNull,
  deliveryType: text,
  cashOnDelivery: flag,
  pickupCode: textOrNull,
  cancelRequest: jsonText,
  refundRequest: jsonText,
  cancellationReason: textOrNull,
  errorMessage: textOrNull,
  detail: jsonText,
  documentId: v.optional(textOrNull),
  documentDevice: textOrNull,
})

/** Stores an order as the Portal knows it now, and tells the operator what is new about it. */
export function receiveFood99Order(input: unknown): AppThunk<Promise<{ received: true }>> {
  return async dispatch => {
    const news = v.parse(News, input)
    if (!news.orderId) throw new Error('Pedido da 99Food sem orderId.')
    const food99 = dispatch(createFood99Instance())
    const { before, row } = await storeOrder(news.orderId, news)
    await linkFood99Document(news.orderId, news, food99.ownDeviceId())
    await food99.refreshList()

    const displayId = escapeHtml(food99DisplayId(row.detail, row.pickupcode))
    if (before) announceChange(food99, `<b>${displayId}</b>`, before, row)
    else if (isForToday(row)) announceNewOrder(food99, displayId, row)
    return { received: true }
  }
}

function storeOrder(idfood99order: string, news: v.InferOutput<typeof News>) {
  const now = trustedNow()
  return db.transaction('rw', db.food99order, async () => {
    const before = await db.food99order.get(idfood99order)
    const row: Food99OrderRecord = {
      ...(before ?? { idfood99order, locallyconcluded: false, created: now }),
      status: news.status,
      confirmation: news.confirmation,
      confirmationdeadline: news.confirmationDeadline,
      deliverytype: news.deliveryType,
      cashondelivery: news.cashOnDelivery,
      pickupcode: news.pickupCode,
      cancelrequest: news.cancelRequest,
      refundrequest: news.refundRequest,
      cancellationreason: news.cancellationReason,
      errormessage: news.errorMessage,
      detail: news.detail ?? before?.detail ?? '{}',
      updated: now,
    }
    await db.food99order.put(row)
    return { before, row }
  })
}

function announceChange(food99: Food99Integration, number: string, before: Food99OrderRecord, row: Food99OrderRecord) {
  const announceRequest = (title: string, subject: string) =>
    food99.dialog({
      title: `Consumidor pediu ${title}`,
      text: `O consumidor pediu ${subject} do pedido ${number} da 99Food.<br>Responda na tela de pedidos da 99Food (aceitar ou recusar).`,
      buttons: CLOSE_OR_SEE_ORDERS,
    })
  if (hasPendingCancelRequest(row) && !hasPendingCancelRequest(before)) {
    announceRequest('o cancelamento', 'o cancelamento')
  } else if (hasPendingRefundRequest(row) && !hasPendingRefundRequest(before)) {
    announceRequest('reembolso', 'o reembolso')
  } else if (row.status === 'CANCELLED' && before.status !== 'CANCELLED') {
    food99.fastMessage(`Pedido ${number} da 99Food foi cancelado.`, 'warning', MESSAGE_MS)
  } else if (row.errormessage && row.errormessage !== before.errormessage) {
    food99.fastMessage(`Pedido ${number} da 99Food: ${escapeHtml(row.errormessage)}`, 'danger', MESSAGE_MS)
  }
}

/** A checkout that was off for the night gets the orders that another one served: nobody must cook them now. */
function isForToday(row: Food99OrderRecord): boolean {
  const { createdAt } = normalizeFood99Order(row.detail, row)
  const age = createdAt ? trustedNow().getTime() - Date.parse(createdAt) : 0
  return !isFinalStatus(row.status) && age < ORDER_LIFE_MS
}

function announceNewOrder(food99: Food99Integration, displayId: string, row: Food99OrderRecord): void {
  playSound('notificationLong')
  showFastMessage(`Novo pedido 99Food: ${displayId}`, 'info', MESSAGE_MS)
  if (food99.settings.autoPrintOrderOnReceive) {
    printFood99Order(food99, row.idfood99order).catch(error => {
      console.error('Pedido da 99Food não impresso:', error)
      const text = `O pedido <b>${displayId}</b> da 99Food não saiu na impressora. Imprima-o na tela de pedidos.`
      food99.fastMessage(text, 'danger', MESSAGE_MS)
    })
  }
  if (!food99.getState().SceneSale.saleInitialized) dialogNewOrder(food99, row)
}
