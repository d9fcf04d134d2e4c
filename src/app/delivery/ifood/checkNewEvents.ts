import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { isNews, withEvent } from './appliedEvents'
import { askIFoodQuestions } from './askIFoodQuestions'
import { sendToKitchen, startConfirmedOrder } from './confirmOrder'
import { describeEvent } from './describeEvent'
import { fetchOrderDetailByMode, updateOrderDetail } from './fetchOrderDetail'
import type { IFoodEvent, IFoodIntegration } from './IFoodIntegration'
import { readIFoodDetail } from './IFoodOrderDetail'
import { refreshIFoodOrderList } from './refreshIFoodOrderList'
import { storeNewOrder } from './storeNewOrder'

/** Fetches iFood's events, applies and acknowledges them. Whoever calls during a pass shares that pass. */
export function checkNewEvents(ifood: IFoodIntegration): Promise<void> {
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
  const timeOf = (event: IFoodEvent) => Date.parse(event.createdAt) || 0
  const events = (await ifood.apiEventsPolling()).sort((a, b) => timeOf(a) - timeOf(b))
  if (events.length) ifood.log(`Evento recebido: ${JSON.stringify(events)}`)

  const handledIds = await applyEvents(ifood, events)
  await askIFoodQuestions(ifood)
  if (handledIds.length) {
    // The list shows them also when the acknowledgment is slow or lost.
    await ifood.dispatch(refreshIFoodOrderList())
    await ifood.apiEventsAcknowledgment(handledIds)
  }
  await ifood.dispatch(saveSettings({ ifood: { lastSynchronization: trustedNow().toISOString() } }))
}

/** Answers the ids to acknowledge. After a failure the later events of that order wait too; all come again. */
async function applyEvents(ifood: IFoodIntegration, events: readonly IFoodEvent[]): Promise<string[]> {
  const handledIds: string[] = []
  const failedOrders = new Set<string | null>()
  for (const event of events) {
    if (event.merchantId && event.merchantId !== ifood.settings.merchantId) {
      ifood.log(`Evento ${event.id} ignorado: pertence a outra loja (${event.merchantId})`)
      continue
    }
    if (failedOrders.has(event.orderId)) continue
    try {
      await applyEvent(ifood, event)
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
    if (!row) await storeNewOrder(orderId, await fetchOrderDetailByMode(ifood, orderId))
    return
  }
  if (!row || !isNews(row, event)) {
    ifood.log(`Evento ${event.id} (${fullCode}) ignorado: nada muda no pedido ${orderId}`)
    return
  }
  if (fullCode === 'ORDER_PATCHED') await updateOrderDetail(ifood, orderId)
  if (fullCode === 'CONFIRMED') {
    await updateOrderDetail(ifood, orderId).catch(error =>
      ifood.log(`Falha ao atualizar detalhes no CONFIRMED de ${orderId}: ${getErrorMessage(error)}`),
    )
  }
  const { changes, toast, dialog } = describeEvent(event, readIFoodDetail(row.detail).displayId)
  await db.ifoodorder.update(orderId, { ...changes, ...withEvent(row, event) })
  if (fullCode === 'CONFIRMED' && row.acceptedhere) await startConfirmedOrder(ifood, orderId)
  if (fullCode === 'ORDER_PATCHED' && row.senttoproduction) await sendToKitchen(ifood, orderId, true)
  if (toast) ifood.fastMessage(...toast)
  if (dialog) ifood.dialog(dialog)
}
