/*
 * Asks the operator about a new order and carries out the answer. Confirming goes to iFood first,
 * then starts the ticket, then runs the caller's follow-up; refusing only opens the dialog for the
 * reason. The question's text is built from the stored detail, read through `readIFoodDetail`.
 */
import { formatMoney } from '@/helper/Function/numbers'
import { logFailure } from '@/helper/Function/report/logFailure'
import { escapeHtml } from '@/helper/Function/text'
import type { IFoodOrderRecord } from '@/type/database'
import { updateHelperIFood } from './createIFoodInstance'
import type { IFoodIntegration } from './IFoodIntegration'
import { type IFoodOrderDetail, readIFoodDetail } from './IFoodOrderDetail'
import { formatIFoodQuantity } from './labels'
import { printOrder } from './printOrder'

/** Takes the order, and prints its ticket where the store wants that. */
export async function confirmOrder(ifood: IFoodIntegration, orderId: string): Promise<void> {
  // A refusal by iFood throws here, so neither the ticket nor the follow-up of the dialog happens
  // for an order that was not confirmed.
  await ifood.apiConfirmOrder(orderId)
  // Only an explicit false turns printing off; a store that never set the option gets its tickets.
  if (ifood.settings.autoPrintOrderOnConfirm === false) return
  // Not awaited: a slow or failing printer must neither delay nor fail a confirmation that iFood
  // has already taken.
  printOrder(ifood, orderId).catch(error => logFailure('Erro ao imprimir o pedido do iFood:', error))
}

/** Asks whether the store takes a new order. */
export function dialogOrderConfirmation(
  ifood: IFoodIntegration,
  { idifoodorder: orderId, detail }: IFoodOrderRecord,
  afterConfirming: () => Promise<void>,
): void {
  const confirm = async () => {
    await confirmOrder(ifood, orderId)
    await afterConfirming()
  }
  ifood.dialog({
    title: 'Confirmar o pedido no iFood?',
    text: summarize(readIFoodDetail(detail)),
    buttons: [
      {
        text: 'Cancelar',
        color: 'danger',
        icon: 'thumbs-down',
        hotkey: 'escape',
        // Nothing is cancelled yet, since iFood needs a reason first. The escape key leads here as
        // well.
        onClick: () => dialogRequestCancellation(ifood, orderId),
      },
      { text: 'Confirmar pedido', color: 'success', icon: 'thumbs-up', hotkey: 'enter', onClick: confirm },
    ],
  })
}

/** Opens the dialog that asks why the store cancels the order. */
export function dialogRequestCancellation(ifood: IFoodIntegration, orderId: string): void {
  // The id in the shared state is what marks the reason as being chosen; setting it back to null
  // ends that.
  ifood.dispatch(updateHelperIFood({ orderIdToRequestCancellation: orderId }))
}

function summarize({ items, total, orderType, delivery }: IFoodOrderDetail): string {
  // Taken apart for a TAKEOUT order as well, so the detail must have an address object even when
  // no address is shown.
  const { streetName, streetNumber, neighborhood, city } = delivery.deliveryAddress
  const address = escapeHtml(`${streetName}, ${streetNumber} - ${neighborhood} - ${city}`)
  return [
    '<b>Produtos:</b><br>',
    ...items.map(item => `${formatIFoodQuantity(item.quantity)}x ${escapeHtml(item.name)}<br>`),
    `<br><b>Total do pedido:</b><br>${formatMoney(total.orderAmount)}<br><br>`,
    orderType === 'TAKEOUT' ? '<b>Retirada no local</b>' : `<b>Endereço:</b><br>${address}`,
  ].join('')
}
