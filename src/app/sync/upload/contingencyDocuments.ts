/*
 * Keeps the number of a contingency document in agreement with its access key before it is sent.
 * Promotion moves held documents that agree to the waiting state; realignment then takes those
 * that disagree and either copies the numbers out of the key and queues them, or marks them
 * refused. Both work through the synchronization field of the stored documents, and a full pass
 * runs promotion first.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState } from '@/core/store'
import { isSaleKeyConsistent, parseSaleKey } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { reportError } from '@/helper/Function/report/reportError'
import {
  type DocumentRecord,
  SYNCHRONIZATION_HELD,
  SYNCHRONIZATION_REFUSED,
  SYNCHRONIZATION_WAITING,
} from '@/type/database'
import { isReadyToSend, readDocumentQueue } from './documentQueue'
import { batchSize } from './takeOldest'

/** The operations whose documents carry fiscal data. */
export const FISCAL_OPERATIONS: readonly string[] = ['sale', 'sale-return', 'buy-return']

/**
 * Also a marker in stored records: isMisaligned compares rejection_reason with this text. With
 * another wording, documents withdrawn earlier would no longer count as open and would not be
 * looked at again.
 */
const KEY_MISMATCH_REASON = 'Número do documento divergente da chave fiscal.'
const NOTICE_MS = 6_000

/** Issued here while the Portal was out of reach, and not transmitted by it yet. */
function isPendingContingency(document: DocumentRecord): boolean {
  // A missing fiscal_status counts as the empty one, so such a document is still pending.
  return (
    document.status === 'active' &&
    FISCAL_OPERATIONS.includes(document.operation) &&
    !document.sale_protocol &&
    ['contingency', 'pending', ''].includes(document.fiscal_status ?? '')
  )
}

/** Contingency documents whose number agrees with their access key start waiting for the Portal. */
export async function promoteContingencyDocuments(): Promise<void> {
  // A held document that fails the key check stays held; if it has a key,
  // realignContingencyDocuments picks it up.
  await db.document
    .where('synchronization')
    .equals(SYNCHRONIZATION_HELD)
    .filter(document => document.contingency === 1 && isPendingContingency(document) && isSaleKeyConsistent(document))
    .modify({ synchronization: SYNCHRONIZATION_WAITING })
}

function isMisaligned(document: DocumentRecord): boolean {
  const { contingency, synchronization, rejection_reason, sale_key } = document
  // A refusal for any other reason is final here. One made by withdraw stays open, so the document
  // can still be realigned once its key can be read.
  const isOpen = synchronization !== SYNCHRONIZATION_REFUSED || rejection_reason === KEY_MISMATCH_REASON
  const isPending = contingency === 1 && isOpen && isPendingContingency(document)
  // Without a key there is nothing to align to, so such a document is not misaligned.
  return isPending && Boolean(sale_key) && !isSaleKeyConsistent(document)
}

/** Among those that wait for the Portal only the next ones are looked at: each has its turn before it is sent. */
async function findMisaligned(): Promise<DocumentRecord[]> {
  // A misaligned contingency document is not ready to send, hence the second condition. The ready
  // ones are let through only to fill the limit: asking for misaligned ones alone would read the
  // whole queue whenever there are few of them.
  const next = await readDocumentQueue(batchSize(true), document => isReadyToSend(document) || isMisaligned(document))
  // Held and refused documents are outside the waiting queue, so they are read separately and
  // without a limit.
  const aside = db.document.where('synchronization').anyOf(SYNCHRONIZATION_HELD, SYNCHRONIZATION_REFUSED)
  return [...next.filter(isMisaligned), ...(await aside.filter(isMisaligned).toArray())]
}

/**
 * A contingency document whose number disagrees with its access key takes the numbers of the key, which is what the
 * customer holds printed; one whose key can't be read is withdrawn.
 */
export async function realignContingencyDocuments(getState: () => AppState): Promise<void> {
  const misaligned = await findMisaligned()
  // Tests the key against the numbers read from it. When nothing can be parsed, the spread adds no
  // fields and the check sees the key alone.
  const isRealignable = (document: DocumentRecord) =>
    isSaleKeyConsistent({ ...parseSaleKey(document.sale_key), sale_key: document.sale_key })
  const realignable = misaligned.filter(isRealignable)
  // Documents already refused are left out, or every pass would report them and show the notice
  // again.
  const inconsistent = misaligned.filter(
    document => !isRealignable(document) && document.synchronization !== SYNCHRONIZATION_REFUSED,
  )
  if (realignable.length > 0) await realign(realignable, getState)
  if (inconsistent.length > 0) await withdraw(inconsistent)
}

async function realign(documents: DocumentRecord[], getState: () => AppState): Promise<void> {
  // Awaited before the update, so a failing lookup leaves the documents as they were.
  const descriptions = await Promise.all(documents.map(document => describeRealignment(document, getState)))
  // The key's numbers replace the document's own, so the next search no longer finds it
  // misaligned. Clearing the reason matters for one that withdraw had refused earlier.
  await db.document.bulkUpdate(
    documents.map(({ iddocument, sale_key }) => ({
      key: iddocument,
      changes: { ...parseSaleKey(sale_key), synchronization: SYNCHRONIZATION_WAITING, rejection_reason: null },
    })),
  )
  reportError(
    'medium',
    'contingency-realigned',
    `Contingências com número divergente da chave realinhadas pela chave e devolvidas à fila: ${descriptions.join('; ')}`,
  )
  showFastMessage(
    `${documents.length} venda(s) em contingência tiveram o número alinhado à chave fiscal e voltaram para a fila de envio.`,
    'warning',
    NOTICE_MS,
  )
}

async function withdraw(documents: DocumentRecord[]): Promise<void> {
  // Numbers and key stay as they are for support; only the state and the reason change.
  await db.document.bulkUpdate(
    documents.map(({ iddocument }) => ({
      key: iddocument,
      changes: { synchronization: SYNCHRONIZATION_REFUSED, rejection_reason: KEY_MISMATCH_REASON },
    })),
  )
  reportError(
    'high',
    'contingency-inconsistent',
    `Contingências retiradas da fila por divergência entre número e chave sem como alinhar pela chave: ${documents.map(describeFiscalDocument).join(', ')}`,
  )
  showFastMessage(
    `${documents.length} venda(s) em contingência não serão enviadas: o número não bate com a chave fiscal. Chame o suporte.`,
    'error',
    NOTICE_MS,
  )
}

/** The numbers of a document beside those of its key, for support. */
export function describeFiscalDocument(document: DocumentRecord): string {
  // For a document with number 10 whose key says 12, the text reads like "X1 (modelo 65, série 1,
  // número 10; chave: modelo 65, série 1, número 12)".
  const { iddocument, model, document_series, document_number } = document
  const key = parseSaleKey(document.sale_key)
  const keyText = key
    ? `chave: modelo ${key.model}, série ${key.document_series}, número ${key.document_number}`
    : 'chave inválida'
  return `${iddocument} (modelo ${model}, série ${document_series}, número ${document_number}; ${keyText})`
}

/** What support needs to find out how number and key came apart. */
async function describeRealignment(document: DocumentRecord, getState: () => AppState): Promise<string> {
  const key = parseSaleKey(document.sale_key)
  const reservation = await db.fiscalreservation.get(`document:${document.iddocument}`)
  // Looked up by the key's numbers, not the document's: model 65 and series 1 give
  // "sequence:65:1".
  const sequence = await db.fiscalreservation.get(`sequence:${key?.model}:${key?.document_series}`)
  const { nextDocumentNumber55, nextDocumentNumber65 } = getState().HelperSettings.fiscal
  // key_aamm takes the four characters after the first two of the key, its year and month: a key
  // that begins with 352503 gives "2503".
  const context = {
    created: document.created,
    fiscal_status: document.fiscal_status,
    fiscal_reason: document.fiscal_reason,
    total: document.total_document,
    key_aamm: document.sale_key?.trim().slice(2, 6),
    reservation: reservation
      ? `${reservation.model}/${reservation.document_series}/${reservation.document_number}`
      : null,
    sequence_next: sequence?.next_number ?? null,
    settings_next: { 55: nextDocumentNumber55, 65: nextDocumentNumber65 },
  }
  // The numbers after the arrow are those the document takes over from its key.
  const numbers = `${key?.model}/${key?.document_series}/${key?.document_number}`
  return `${describeFiscalDocument(document)} -> ${numbers} ${JSON.stringify(context)}`
}
