import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import type { IFoodIntegration } from './IFoodIntegration'
import { printIFoodOrder } from './printIFoodOrder'
import { printOrderOnProductionPlace } from './printOrderOnProductionPlace'
import { refreshIFoodOrderList } from './refreshIFoodOrderList'

/** Takes the order at iFood, then in the kitchen, and prints its ticket where the store wants that. */
export async function confirmOrder(ifood: IFoodIntegration, orderId: string): Promise<void> {
  await db.ifoodorder.update(orderId, { acceptedhere: true })
  await ifood.apiConfirmOrder(orderId)
  await startConfirmedOrder(ifood, orderId)
}

/** The kitchen's part and the ticket. iFood's event brings an order here whose confirmation got no answer. */
export async function startConfirmedOrder(ifood: IFoodIntegration, orderId: string): Promise<void> {
  const isFirst = await markAsConfirmed(orderId)
  await ifood.dispatch(refreshIFoodOrderList())
  if (!isFirst) return
  if (!ifood.isCloudManaged() && ifood.settings.printProductionPlaceOnAccept) await sendToKitchen(ifood, orderId)
  if (ifood.settings.autoPrintOrderOnConfirm === false) return
  printIFoodOrder(ifood, orderId).catch(error => ifood.tellTicketFailure(error))
}

/**
 * iFood's own event may come half a minute later, and until then nobody must confirm the order again. Answers false when
 * somebody did: the kitchen has it already.
 */
function markAsConfirmed(orderId: string): Promise<boolean> {
  return db.transaction('rw', db.ifoodorder, async () => {
    const row = await db.ifoodorder.get(orderId)
    if (row?.confirmedhere) return false
    await db.ifoodorder.update(orderId, {
      confirmedhere: true,
      ...(row?.status === 'PLACED' && { status: 'CONFIRMED' }),
    })
    return true
  })
}

export async function sendToKitchen(ifood: IFoodIntegration, orderId: string, isChange = false): Promise<void> {
  try {
    await printOrderOnProductionPlace(orderId, ifood.settings, isChange)
  } catch (error) {
    // The order is confirmed all the same.
    const reason = getErrorMessage(error)
    ifood.fastMessage(`Falha ao enviar o pedido para os locais de produção: ${escapeHtml(reason)}`, 'danger')
    reportError('medium', 'ifood-sync', `Erro ao imprimir o pedido nos locais de produção: ${reason}`)
  }
}
