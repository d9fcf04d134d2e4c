/*
 * Sends waiting documents with their lines and payments to the Portal and writes its verdict back
 * to the local records. A pass first prepares the contingency documents and held receipts, then
 * reads a batch, deletes unnumbered leftovers and sends the rest in one request. The answer may
 * refuse documents or give them another numbering; those it does not mention count as sent. A
 * document that changed during the request keeps its waiting state. The time of synchronization is
 * saved last, after the answer has been applied.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { isSaleKeyConsistent, parseSaleKey } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { deleteDocumentWithLines } from '@/helper/Database/deleteDocumentWithLines'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { parseCloudDate } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { releaseHeldServiceReceipts } from '@/payment/records/releaseHeldServiceReceipts'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { countPendingDocuments } from '@/sync/countRecords'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { type DocumentRecord, SYNCHRONIZATION_REFUSED, SYNCHRONIZATION_SENT } from '@/type/database'
import { promoteContingencyDocuments, realignContingencyDocuments } from './contingencyDocuments'
import { isReadyToSend, readDocumentQueue } from './documentQueue'
import { isUnchanged } from './markSent'
import { batchSize } from './takeOldest'

const INCONSISTENT_REASON = 'Portal devolveu dados fiscais inconsistentes.'
const NOTICE_MS = 6_000

/** The numbering under which the Portal holds a document; it replaces the terminal's. */
type CanonicalData = Pick<DocumentRecord, 'iddocument' | 'model' | 'document_number' | 'document_series' | 'sale_key'>

/**
 * Either list may be missing or null and then counts as empty.
 */
interface DocumentAnswer {
  /** Documents refused for invalid data. */
  skipped?: string[] | null
  documents?: CanonicalData[] | null
}

export function documentStep(): SynchronizationStep {
  return {
    busyFlag: 'synchronizingDocument',
    log: logLines('documentos'),
    work: uploadDocuments,
    countRecords: countPendingDocuments,
  }
}

export function synchronizeDocument(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(documentStep(), full)
}

function uploadDocuments(full: boolean): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Both steps must come before the queue is read, because they change which documents are ready
    // and under which number they go. A contingency sale that is still at 0 can thus be corrected
    // and sent in one pass.
    await promoteContingencyDocuments()
    await realignContingencyDocuments(getState)
    await releaseReceipts()

    const isUnnumbered = (document: DocumentRecord) => !isDocumentRegistered(document)
    // The leftovers are read with the same limit as the sales: if 2 of 10 documents read have no
    // number, only 8 are sent in this pass.
    const next = await readDocumentQueue(batchSize(full), document => isReadyToSend(document) || isUnnumbered(document))
    // The rest of an interrupted finalization is no sale.
    for (const { iddocument } of next.filter(isUnnumbered)) await deleteDocumentWithLines(iddocument)
    const documents = next.filter(isReadyToSend)
    if (documents.length === 0) return

    const data = await sendDocuments(documents)
    await applyAnswer(documents, data)
    await dispatch(saveSettings({ synchronization: { documentSynchronizedAt: data.time } }))
  }
}

async function sendDocuments(documents: DocumentRecord[]): Promise<DocumentAnswer & { time: string }> {
  const records = await Promise.all(documents.map(attachLines))
  const answer = await server.post<DocumentAnswer>('/synchronize/document', { document: JSON.stringify(records) })
  return requireAnswer(answer).data
}

/**
 * A failure here is reported and swallowed, so that held receipts cannot keep the sales from being
 * sent.
 */
async function releaseReceipts(): Promise<void> {
  try {
    await releaseHeldServiceReceipts()
  } catch (error) {
    reportError('medium', 'service-document-release', getErrorMessage(error))
  }
}

/** In the order of the coupon: one in contingency gets its items from here. */
async function attachLines(document: DocumentRecord): Promise<object> {
  const { iddocument } = document
  const [documentproduct, documentpayment] = await Promise.all([
    db.documentproduct.where({ iddocument }).sortBy('sequential'),
    db.documentpayment.where({ iddocument }).sortBy('created'),
  ])
  return { ...document, documentproduct, documentpayment }
}

/**
 * Expects the documents as they were read for the request, since they are what the stored ones are
 * compared with. The database is updated first; reports and the notice to the operator follow once
 * the transaction is through.
 */
async function applyAnswer(sent: DocumentRecord[], answer: DocumentAnswer & { time: string }): Promise<void> {
  const skipped = new Set(answer.skipped ?? [])
  const canonical = answer.documents ?? []
  // One entry that contradicts its key is enough to drop its document from the numbering below,
  // even if another entry for the same document is consistent.
  const inconsistent = new Set(canonical.filter(entry => !isSaleKeyConsistent(entry)).map(entry => entry.iddocument))
  const numbering = new Map(
    canonical.filter(entry => !inconsistent.has(entry.iddocument)).map(entry => [entry.iddocument, entry]),
  )
  const synchronization_server_time = parseCloudDate(answer.time)

  // The order of the checks matters: a document that is both skipped and inconsistent is refused
  // without the rejection reason.
  const stateAfter = ({ iddocument }: DocumentRecord): Partial<DocumentRecord> => {
    if (skipped.has(iddocument)) return { synchronization: SYNCHRONIZATION_REFUSED, synchronization_server_time }
    if (inconsistent.has(iddocument)) {
      return {
        synchronization: SYNCHRONIZATION_REFUSED,
        rejection_reason: INCONSISTENT_REASON,
        synchronization_server_time,
      }
    }
    return { synchronization: SYNCHRONIZATION_SENT, synchronization_server_time }
  }

  // Reading, comparing and updating share one write transaction. Otherwise a cancellation could
  // slip in after the comparison and be marked as sent.
  await db.transaction('rw', db.document, async () => {
    // bulkGet answers in the order of the ids, with undefined for a missing record, so the index
    // still leads to the matching sent document.
    const stored = await db.document.bulkGet(sent.map(document => document.iddocument))
    // The numbering is taken over even where the document changed meanwhile, so its next sending
    // already uses the Portal's key. Only the state depends on the comparison; when that is false,
    // the spread adds nothing.
    for (const [index, document] of stored.entries()) {
      // Deleted while the request was under way: there is nothing left to update.
      if (!document) continue
      // One update for both: the new key alone would send the document a second time.
      await db.document.update(document.iddocument, {
        ...getNumbering(numbering.get(document.iddocument), document),
        // Cancelled or changed while it was on its way: it stays waiting, and goes again as it is now.
        ...(isUnchanged(sent[index], document) && stateAfter(document)),
      })
    }
  })

  if (skipped.size > 0) tellRefused([...skipped])
  if (inconsistent.size > 0) {
    reportError(
      'high',
      'synchronize-invalid-canonical-document',
      `Portal devolveu par fiscal inconsistente: ${[...inconsistent].join(', ')}`,
    )
  }
}

/** Read from the key, which it agrees with: the Portal may send numbers as text, and in the index "57" is not 57. */
function getNumbering(entry: CanonicalData | undefined, { sale_key }: DocumentRecord): Partial<DocumentRecord> {
  // No entry, or one that was found inconsistent: the empty object leaves the stored numbering as
  // it is.
  if (!entry) return {}
  // An entry with number "901" and a key for 901 is stored as the number 901, because only the key
  // is read here.
  const numbering = { ...parseSaleKey(entry.sale_key), sale_key: entry.sale_key }
  // The QR code belongs to the old key; the tax office's own is fetched with its protocol.
  return entry.sale_key === sale_key ? numbering : { ...numbering, sale_qrcode: null }
}

/**
 * The operator sees one notice for six seconds, however many documents were refused; their ids go
 * into the report only.
 */
function tellRefused(iddocuments: string[]): void {
  reportError(
    'medium',
    'synchronize-rejected',
    `Documentos recusados pelo Portal por dado invalido: ${iddocuments.join(', ')}`,
  )
  showFastMessage(
    'Uma venda não pôde ser enviada ao Portal por inconsistência nos dados. Acione o suporte.',
    'warning',
    NOTICE_MS,
  )
}
