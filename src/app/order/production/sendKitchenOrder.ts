import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { readIFoodDetail } from '@/delivery/ifood/IFoodOrderDetail'
import { printOrderOnProductionPlace } from '@/delivery/ifood/printOrderOnProductionPlace'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { db } from '@/helper/Database/database'
import { escapeHtml } from '@/helper/Function/text'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { isNetworkFailure, server } from '@/sync/client/PortalClient'
import type { DocumentRecord } from '@/type/database'
import { isRefusal, type KitchenOrder, keepKitchenOrder, listKitchenOrders, takeKitchenOrder } from './kitchenOrders'
import { postProductionOrder } from './postProductionOrder'
import { warnOrderNotSent } from './productionWarnings'
import { takeProductionAnswer } from './takeProductionAnswer'
import { tellKitchenOfPreSale } from './tellKitchenOfPreSale'

/**
 * Has the kitchen make an order; answers whether anything was new to it. When that fails the operator is told, and it throws.
 * `document` is the record at hand, which takes the number that the order gets.
 */
export function sendKitchenOrder(order: KitchenOrder, document?: DocumentRecord): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const { iddocument, preSale, since, manual } = order
    const sold = document ?? (iddocument ? await db.document.get(iddocument) : undefined)
    try {
      const sent = await dispatch(send(order, sold))
      // The operator has read that it did not go.
      if (sent && since) showFastMessage(`Pedido ${escapeHtml(sold?.presale_identificator ?? '')} enviado ao preparo.`)
      return sent
    } catch (error) {
      const waits = !manual && !isRefusal(error) && (isHarmless(order) || (await hasNeverLeft(error)))
      if (waits) await keepKitchenOrder(order)
      const sendNow = () => dispatch(sendKitchenOrder({ ...order, manual: true }, sold)).catch(() => {}) // told by then
      const isNews = !waits || (!since && preSale?.newLines.length !== 0)
      if (isNews) void dispatch(warnOrderNotSent(await nameOrder(order, sold), error, waits ? undefined : sendNow))
      throw error
    }
  }
}

function send(order: KitchenOrder, sold: DocumentRecord | undefined): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { idifoodorder, preSale, isChange, manual, salePriority, pizzaProductIds, since } = order
    if (idifoodorder) {
      const { ifood } = getState().HelperSettings
      await printOrderOnProductionPlace(idifoodorder, ifood, { isSentAgain: manual, isChange })
      return false
    }
    if (preSale) return tellKitchenOfPreSale(order, preSale)
    if (!sold) return false
    const answer = await postProductionOrder(sold, { manual, salePriority })
    const options = { keepsNumber: manual || Boolean(since), pizzaProductIds: manual ? undefined : pizzaProductIds }
    return (await dispatch(takeProductionAnswer(sold, answer, options))).sent
  }
}

/** A presale's confirmation makes only what is new, however often it comes. */
const isHarmless = ({ preSale }: KitchenOrder) => preSale !== undefined && !preSale.lacksLines

/** There is no network, or nobody answers. A line that broke under way fails alike, but then the Portal may have the order. */
async function hasNeverLeft(error: unknown): Promise<boolean> {
  return classifyRequestError(error) === 'network_error' && server.isSilent()
}

async function nameOrder({ idifoodorder }: KitchenOrder, sold: DocumentRecord | undefined) {
  if (!idifoodorder) return sold?.presale_identificator
  return readIFoodDetail((await db.ifoodorder.get(idifoodorder))?.detail).displayId
}

/** Tries each order that waits, until one finds the line down. */
export function sendWaitingOrders(): AppThunk<Promise<void>> {
  return async dispatch => {
    if (navigator.onLine === false) return
    for (const id of await listKitchenOrders()) {
      try {
        const order = await takeKitchenOrder(id)
        if (order) await dispatch(sendKitchenOrder(order))
      } catch (error) {
        if (isNetworkFailure(error)) return
        reportPreSaleFailure('Erro ao enviar pedido ao preparo', error)
      }
    }
  }
}
