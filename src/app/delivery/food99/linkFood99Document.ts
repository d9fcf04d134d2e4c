import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { reportError } from '@/helper/Function/report/reportError'
import type { Food99OrderRecord } from '@/type/database'
import type { Food99Integration } from './Food99Integration'

/** An order's document as the Portal knows it, and the terminal that emitted it. */
export interface ReportedDocument {
  /** Null where the Portal says that the order has none; absent where it says nothing. */
  documentId?: string | null
  documentDevice?: string | null
}

/**
 * Stores the document that the Portal reports for an order; answers whether that was new. The link to a document of this
 * terminal stays; that to another one's is the Portal's own word, which changes when that coupon was cancelled: until the
 * order has its next one, any terminal can bill it.
 */
export async function linkFood99Document(
  orderId: string,
  { documentId, documentDevice }: ReportedDocument,
  ownDeviceId: string | null,
): Promise<boolean> {
  const row = documentId === undefined ? undefined : await db.food99order.get(orderId)
  if (!row || (row.iddocument ?? null) === documentId || (await isCancelledHere(documentId))) return false
  if (row.iddocument && !row.documentdevice) {
    // The Portal names no document: it has not heard of this terminal's coupon yet.
    if (!documentId) return false
    const text = `Pedido ${orderId} da 99Food: o Portal informa o cupom ${documentId} (caixa ${documentDevice || 'desconhecido'}), mas este caixa tem o cupom ${row.iddocument} vinculado. Vínculo local mantido.`
    reportError('high', 'food99-order', text)
    return false
  }
  const documentdevice = documentDevice && documentDevice !== ownDeviceId ? documentDevice : null
  await db.food99order.update(orderId, {
    iddocument: documentId,
    documentdevice,
    // The other terminal has told the kitchen: billed here after its coupon was cancelled, the order is not made again.
    ...(documentdevice && { senttoproduction: true }),
    updated: trustedNow(),
  })
  return true
}

/** The Portal may not have heard of the cancellation yet. */
async function isCancelledHere(documentId: string | null | undefined): Promise<boolean> {
  return Boolean(documentId) && (await db.document.get(String(documentId)))?.status === 'cancelled'
}

/** The same, and the manager scene shows it. */
export async function showReportedDocument(food99: Food99Integration, orderId: string, reported: ReportedDocument) {
  if (await linkFood99Document(orderId, reported, food99.ownDeviceId())) await food99.refreshList()
}

/** Its coupon can be printed only at the terminal that emitted it. */
export function isDocumentedElsewhere({ iddocument, documentdevice }: Food99OrderRecord): boolean {
  return Boolean(iddocument && documentdevice)
}
