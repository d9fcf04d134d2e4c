/*
 * Reads an order's detail, straight from iFood or through the Portal when the integration is cloud
 * managed, and stores it on request. For a grocery order the items of the virtual bag are applied
 * on top. When the bag can't be used, the items of the previous reading are kept if there are any,
 * so that a passing failure does not undo what was picked.
 */
import * as v from 'valibot'
import { askPortalInWords } from '@/delivery/order/askPortal'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { isRecord, safeStringify } from '@/helper/Function/json'
import { number, parseJsonOrDefault, recordOf, text } from '@/helper/Function/lenientFields'
import { reportError } from '@/helper/Function/report/reportError'
import { applyVirtualBag, keepPreviousItems } from './applyVirtualBag'
import { DETAIL_FAILURE, type IFoodIntegration } from './IFoodIntegration'
import type { RawIFoodDetail } from './IFoodOrderDetail'
import { errorWithCause } from './merchantApi'

/**
 * The detail is left unchecked here, because a refusal may come without one; its shape is tested
 * after the status code.
 */
const RelayedDetail = recordOf({ httpcode: number, detail: v.optional(v.unknown()), message: text })

/** Reads an order's detail again and stores it. */
export async function updateOrderDetail(ifood: IFoodIntegration, orderId: string): Promise<RawIFoodDetail> {
  // Read before the fetch, as the update below overwrites it. A missing row or unreadable JSON
  // counts as no previous reading.
  const previous = parseJsonOrDefault((await db.ifoodorder.get(orderId))?.detail, null)
  const detail = await fetchOrderDetailByMode(ifood, orderId, previous)
  await db.ifoodorder.update(orderId, { detail: JSON.stringify(detail) })
  return detail
}

/** The detail from iFood or from the Portal; that of a grocery order has the items of its virtual bag. */
export async function fetchOrderDetailByMode(
  ifood: IFoodIntegration,
  orderId: string,
  previous: RawIFoodDetail | null = null,
): Promise<RawIFoodDetail> {
  if (!ifood.isCloudManaged()) return fetchFullOrderDetail(ifood, orderId, previous)
  const answer = v.parse(RelayedDetail, await askPortalInWords('/ifood/order-detail', { orderId }, DETAIL_FAILURE))
  const { httpcode, message } = answer
  // The Portal can answer while iFood refused, so iFood's own code is checked. It travels with the
  // error: a 404 here lets an import tell the operator that the order was not found.
  if (httpcode !== 200 || !isRecord(answer.detail)) {
    throw errorWithCause(message || DETAIL_FAILURE, { status: httpcode, data: { message } })
  }
  if (answer.detail.category !== 'GROCERY') return answer.detail
  // The bag is split off so that it is not stored along with the detail.
  const { virtualBag, ...detail } = answer.detail
  if (!applyVirtualBag(detail, virtualBag) && previous) {
    preservePreviousItems(ifood, detail, previous, orderId, 'virtual-bag indisponivel na nuvem')
  }
  return detail
}

async function fetchFullOrderDetail(
  ifood: IFoodIntegration,
  orderId: string,
  previous: RawIFoodDetail | null,
): Promise<RawIFoodDetail> {
  // Outside the try below on purpose: without the detail there is nothing to return, so this
  // failure goes to the caller.
  const detail = await ifood.apiOrderDetail(orderId)
  if (detail.category !== 'GROCERY') return detail
  try {
    const bag = await ifood.apiOrderVirtualBag(orderId)
    ifood.log(`virtual-bag de ${orderId}: ${safeStringify(bag)}`)
    if (!applyVirtualBag(detail, bag))
      preservePreviousItems(ifood, detail, previous, orderId, 'virtual-bag invalido ou vazio')
  } catch (error) {
    // A bag that can't be fetched does not fail the reading. The detail is still returned, with
    // earlier items where they exist.
    ifood.log(`Falha virtual-bag de ${orderId}: ${getErrorMessage(error)}`)
    preservePreviousItems(ifood, detail, previous, orderId, getErrorMessage(error))
  }
  return detail
}

function preservePreviousItems(
  ifood: IFoodIntegration,
  detail: RawIFoodDetail,
  previous: RawIFoodDetail | null,
  orderId: string,
  reason: string,
): void {
  // Items kept from before are only worth a log line. With nothing to fall back on, the order may
  // show outdated items, and that is reported.
  if (keepPreviousItems(detail, previous)) {
    ifood.log(`virtual-bag indisponivel para ${orderId} (${reason}); mantidos os itens da ultima leitura.`)
    return
  }
  const report = `virtual-bag indisponivel para o pedido ${orderId} (${reason}) e sem versao anterior; itens podem estar desatualizados.`
  reportError('high', 'ifood-order', report)
}
