import { db } from '@/helper/Database/database'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'

/** Goods and services of one sale are stored within this time. */
const TOGETHER_MS = 60_000

/** The other documents that were issued for the same sale. */
export async function findCompanions({
  iddocument,
  document_group,
  created,
}: DocumentRecord): Promise<DocumentRecord[]> {
  if (!document_group) return []
  const time = created.getTime()
  return db.document
    .where('created')
    .between(new Date(time - TOGETHER_MS), new Date(time + TOGETHER_MS), true, true)
    .filter(other => other.document_group === document_group && other.iddocument !== iddocument)
    .toArray()
}

/** The document, then the active ones that were issued for the same sale. */
export async function getDocumentGroup(document: DocumentRecord): Promise<DocumentRecord[]> {
  const companions = await findCompanions(document)
  return [document, ...companions.filter(({ status }) => status === 'active')]
}

/** The card charges that pay the documents, each once and with its whole amount. */
export async function getDocumentGroupTefPayments(
  documents: readonly Pick<DocumentRecord, 'iddocument'>[],
): Promise<DocumentPaymentRecord[]> {
  const iddocuments = documents.map(({ iddocument }) => iddocument)
  const stored = await db.documentpayment.where('iddocument').anyOf(iddocuments).sortBy('created')
  return stored
    .filter(({ card_nsu, split_reference, total_transaction }) =>
      Boolean(card_nsu && (!split_reference || Number(total_transaction) > 0)),
    )
    .map(payment =>
      Number(payment.total_transaction) > 0
        ? { ...payment, total_payment: Number(payment.total_transaction) }
        : payment,
    )
}
