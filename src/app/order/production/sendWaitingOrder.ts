import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { printOrderOnProductionPlace } from '@/delivery/ifood/printOrderOnProductionPlace'
import { db } from '@/helper/Database/database'
import { escapeHtml } from '@/helper/Function/text'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { isNetworkFailure } from '@/sync/client/PortalClient'
import type { DocumentRecord } from '@/type/database'
import { isRefusal, type KitchenOrder, listKitchenOrders, sendKept } from './kitchenOrders'
import { postProductionOrder } from './postProductionOrder'
import { warnSendingFailed } from './productionWarnings'
import { takeProductionAnswer } from './takeProductionAnswer'
import { tellKitchenOfPreSale } from './tellKitchenOfPreSale'

const FAILURE = 'Erro ao enviar pedido ao preparo'

/**
 * Sends one of the orders that wait for the kitchen; throws when that fails. `document` is the record at hand, which takes
 * the number that the order gets.
 */
export function sendWaitingOrder(id: string, document?: DocumentRecord): AppThunk<Promise<{ sent: boolean }>> {
  return async (dispatch, getState) => {
    let sent = false
    await sendKept(id, async order => {
      const sold = document ?? (order.iddocument ? await db.document.get(order.iddocument) : undefined)
      if (order.idifoodorder) {
        const { ifood } = getState().HelperSettings
        const { isLate: isSentAgain, isChange } = order
        await printOrderOnProductionPlace(order.idifoodorder, ifood, { isSentAgain, isChange })
      } else if (order.preSale) sent = await tellKitchenOfPreSale(order, order.preSale)
      else if (sold) sent = await dispatch(sendSale(order, sold))
      // The operator has read that it did not go.
      if (sent && order.isLate) {
        showFastMessage(`Pedido ${escapeHtml(sold?.presale_identificator ?? '')} enviado ao preparo.`)
      }
    })
    return { sent }
  }
}

function sendSale({ salePriority, pizzaProductIds, isLate }: KitchenOrder, sold: DocumentRecord) {
  const send: AppThunk<Promise<boolean>> = async dispatch => {
    const answer = await postProductionOrder(sold, { salePriority })
    const { sent } = await dispatch(takeProductionAnswer(sold, answer, { keepsNumber: isLate, pizzaProductIds }))
    return sent
  }
  return send
}

/** Tells the operator that an order did not go. Unless the Portal refused it, it waits, and the notice offers to try at once. */
export function warnOrderNotSent(id: string, number: string | null | undefined, error: unknown): AppThunk {
  return dispatch => {
    const sendNow = () => dispatch(sendWaitingOrderNow(id))
    dispatch(warnSendingFailed(number, error, isRefusal(error) ? undefined : sendNow))
  }
}

function sendWaitingOrderNow(id: string): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(sendWaitingOrder(id))
    } catch (error) {
      reportPreSaleFailure(FAILURE, error)
      showFastMessage('O pedido ainda não foi enviado ao preparo. O caixa continua tentando.', 'danger')
    }
  }
}

/** Tries each order that waits, until one finds the line down. */
export function sendWaitingOrders(): AppThunk<Promise<void>> {
  return async dispatch => {
    if (navigator.onLine === false) return
    for (const id of await listKitchenOrders()) {
      try {
        await dispatch(sendWaitingOrder(id))
      } catch (error) {
        if (isNetworkFailure(error)) return
        reportPreSaleFailure(FAILURE, error)
      }
    }
  }
}
