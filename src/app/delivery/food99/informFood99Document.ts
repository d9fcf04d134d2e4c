import * as v from 'valibot'
import { askPortal } from '@/delivery/order/askPortal'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { recordOf, textOrNull } from '@/helper/Function/lenientFields'
import { reportError } from '@/helper/Function/report/reportError'
import { isPortalMessage } from '@/sync/client/portalRefusal'
import type { Food99Integration } from './Food99Integration'

const LinkAnswer = recordOf({
  linked: v.fallback(v.boolean(), true),
  documentId: textOrNull,
  documentDevice: textOrNull,
})

/**
 * Links an order to the document emitted here. The report to the Portal is noted in the same write and goes out in the
 * background: when it is lost, the poller sends it again.
 */
export async function informFood99Document(
  food99: Food99Integration,
  orderId: string,
  documentId: string,
): Promise<void> {
  const row = await db.food99order.get(orderId)
  if (row?.iddocument && row.iddocument !== documentId) {
    const text = `Tentativa de re-vincular pedido ${orderId}: ja vinculado ao documento ${row.iddocument}, ignorando documento ${documentId}.`
    reportError('high', 'food99-order', text)
  } else if (!row?.iddocument || row.documentinformpending) {
    await food99.updateDbOrder(orderId, {
      iddocument: documentId,
      documentdevice: null,
      documentinformpending: true,
    })
    informDocumentToPortal(food99, orderId, documentId).catch(error => food99.logSynchronizationFailure(error))
  }
  await food99.refreshList()
}

/** Sends the reports that wait; the first that gets no answer ends the round. */
export async function retryPendingDocumentInforms(food99: Food99Integration): Promise<void> {
  if (!food99.settings.active) return
  const waiting = await db.food99order.filter(row => row.documentinformpending === true).toArray()
  for (const { idfood99order, iddocument } of waiting) {
    if (iddocument && !(await informDocumentToPortal(food99, idfood99order, iddocument))) return
  }
}

/** Answers whether the matter is settled: a refusal is not tried again either. */
async function informDocumentToPortal(
  food99: Food99Integration,
  orderId: string,
  documentId: string,
): Promise<boolean> {
  try {
    const body = await askPortal('/food99/order-document', { orderId, documentId })
    const answer = v.parse(LinkAnswer, body)
    if (!answer.linked) {
      const text = `Pedido ${orderId} da 99Food: o Portal já tem o cupom ${answer.documentId} (caixa ${answer.documentDevice ?? 'desconhecido'}) e não aceitou o cupom ${documentId} emitido neste caixa. Cupom local mantido.`
      reportError('high', 'food99-order', text)
    }
  } catch (error) {
    const message = getErrorMessage(error)
    if (!isPortalMessage(error)) {
      food99.log(`Sem resposta do Portal ao informar o cupom do pedido ${orderId}: ${message}`)
      return false
    }
    reportError(
      'high',
      'food99-order',
      `Portal recusou o cupom ${documentId} do pedido ${orderId} da 99Food: ${message}`,
    )
  }
  await food99.updateDbOrder(orderId, { documentinformpending: false })
  return true
}
