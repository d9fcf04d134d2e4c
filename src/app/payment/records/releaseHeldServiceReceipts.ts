import { db } from '@/helper/Database/database'
import { deleteDocumentWithLines } from '@/helper/Database/deleteDocumentWithLines'
import { reportError } from '@/helper/Function/report/reportError'
import {
  type DocumentRecord,
  SYNCHRONIZATION_HELD,
  SYNCHRONIZATION_REFUSED,
  SYNCHRONIZATION_WAITING,
} from '@/type/database'
import { findCompanions } from './documentGroup'
import { isFinalizingSale } from './finalizingFlag'

const REPORT_INTERVAL_MS = 86_400_000

/** When each receipt was last reported, for as long as the application runs. */
const reportedAt = new Map<string, number>()

/**
 * Settles the service receipts that a crash left waiting for the coupon of the same sale: released once that coupon has
 * its number, deleted when it does not exist.
 */
export async function releaseHeldServiceReceipts(): Promise<void> {
  if (isFinalizingSale()) return
  const held = await db.document
    .where('synchronization')
    .equals(SYNCHRONIZATION_HELD)
    .filter(document => document.operation === 'service' && Boolean(document.document_group))
    .toArray()

  for (const receipt of held) {
    const companion = await findHeldServiceCompanion(receipt)
    if (companion?.synchronization === SYNCHRONIZATION_REFUSED) {
      reportHeldReceipt(receipt, companion)
    } else if (!companion) {
      await deleteDocumentWithLines(receipt.iddocument)
    } else if (companion.document_number || companion.sale_key) {
      await db.document.update(receipt.iddocument, { synchronization: SYNCHRONIZATION_WAITING })
    }
  }
}

/** The document with the goods of the sale whose services the receipt is for. */
export async function findHeldServiceCompanion(receipt: DocumentRecord): Promise<DocumentRecord | undefined> {
  const companions = await findCompanions(receipt)
  return companions.find(({ operation }) => operation === 'sale' || operation === 'budget')
}

function reportHeldReceipt(receipt: DocumentRecord, companion: DocumentRecord): void {
  const now = Date.now()
  if (now - (reportedAt.get(receipt.iddocument) ?? 0) < REPORT_INTERVAL_MS) return
  reportedAt.set(receipt.iddocument, now)
  reportError(
    'high',
    'service-sale-held',
    `Comprovante de servicos ${receipt.iddocument} retido: a NFC-e da mesma venda (${companion.iddocument}) foi rejeitada ou colocada em quarentena pelo Portal.`,
  )
}
