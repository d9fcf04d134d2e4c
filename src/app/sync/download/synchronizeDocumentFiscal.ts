/*
 * Asks the Portal for the fiscal results of recent sales that still lack them and writes them into
 * the local documents. Candidates are taken from the newest back, at most 100 a run, and no
 * request is made when there are none. A result is applied only if its key fits the document as it
 * stands when the answer arrives. Documents found with both QR code and protocol are remembered in
 * memory until the program restarts, so later runs skip reading them.
 */
import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { isSaleKeyConsistent } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { OptionalText, read, Text } from '@/sync/client/answerShapes'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { type DocumentRecord, SYNCHRONIZATION_WAITING } from '@/type/database'
import { fetchPayload } from './fetchPayload'

const DAY_MS = 86_400_000
const RECENT_DAYS = 7
const RECENT_DAYS_WHEN_FULL = 30
/**
 * Serves as the size of each database read and as the limit of references in one request.
 */
const MOST = 100
const KEY_LENGTH = 44

const FiscalResult = v.object({
  reference: Text,
  fiscalkey: OptionalText,
  fiscalqrcode: OptionalText,
  fiscalprotocol: OptionalText,
  fiscalstatus: OptionalText,
})
type FiscalResult = v.InferOutput<typeof FiscalResult>

export function documentFiscalStep(): SynchronizationStep {
  return {
    busyFlag: 'synchronizingDocumentFiscal',
    log: logLines('dados fiscais de documentos'),
    work: full => () => downloadFiscalResults(full),
    isExpectedFailure: error => getHttpStatus(error) === 404,
  }
}

export function synchronizeDocumentFiscal(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(documentFiscalStep(), full)
}

/** Documents of the last days get the protocol and the QR code that the tax authority gave them since. */
async function downloadFiscalResults(full: boolean): Promise<void> {
  const references = await findDocumentsWithoutResult(full ? RECENT_DAYS_WHEN_FULL : RECENT_DAYS)
  if (references.length === 0) return
  const { payload } = await fetchPayload('/synchronize/documentfiscal', { references })
  const results = read(v.nullable(v.array(FiscalResult)), payload) ?? []
  const resultOf = new Map(results.map(result => [result.reference, result]))
  await db.document
    .where('iddocument')
    .anyOf([...resultOf.keys()])
    .modify(document => {
      const result = resultOf.get(document.iddocument)
      // The document is read afresh here, since it may have changed during the request: a protocol
      // it has got meanwhile is kept.
      if (result && !document.sale_protocol && isResultOf(result, document)) applyResult(result, document)
    })
}

/** Documents seen with their result in this run: a pass doesn't read the whole week again. */
const complete = new Set<string>()

async function findDocumentsWithoutResult(days: number): Promise<string[]> {
  const start = new Date(trustedNow().getTime() - days * DAY_MS)
  const recent = await db.document.where('created').aboveOrEqual(start).primaryKeys()
  // The keys come in the order of `created`, oldest first. Reversed, the limit leaves out the
  // oldest sales and not the latest.
  const newestFirst = recent.filter(iddocument => !complete.has(iddocument)).reverse()
  const found: string[] = []
  // Reads no further than needed: if the first 100 documents yield 60 references and the next 100
  // yield 70, the loop stops at 130 and the last line cuts them to 100.
  for (let next = 0; next < newestFirst.length && found.length < MOST; next += MOST) {
    const documents = await db.document.bulkGet(newestFirst.slice(next, next + MOST))
    for (const document of documents) {
      // `bulkGet` gives undefined for a document deleted since its key was read; both branches
      // pass over it.
      if (document?.sale_qrcode && document.sale_protocol) complete.add(document.iddocument)
      else if (document && isWaitingForResult(document)) found.push(document.iddocument)
    }
  }
  return found.slice(0, MOST)
}

/**
 * Without a key there is no result to match. A sale in contingency is left out only while it waits
 * to be sent, and qualifies once that state changes.
 */
function isWaitingForResult({ sale_key, contingency, synchronization }: DocumentRecord): boolean {
  return Boolean(sale_key) && !(contingency === 1 && synchronization === SYNCHRONIZATION_WAITING)
}

/** Guards against a result for a number that the document no longer has. */
function isResultOf({ fiscalkey }: FiscalResult, document: DocumentRecord): boolean {
  const { sale_key } = document
  // Only the last 44 characters count, so a prefix before the key on either side makes no
  // difference. If one of the keys is missing, the decision is left to the check below.
  if (fiscalkey && sale_key && fiscalkey.slice(-KEY_LENGTH) !== sale_key.slice(-KEY_LENGTH)) return false
  // The received key is put in place of the document's own, so it is checked against the
  // document's other fields.
  return isSaleKeyConsistent({ ...document, sale_key: fiscalkey?.slice(-KEY_LENGTH) })
}

/**
 * Empty fields of the result leave the document's values alone. A protocol also clears the reason
 * kept from before.
 */
function applyResult({ fiscalqrcode, fiscalprotocol, fiscalstatus }: FiscalResult, document: DocumentRecord): void {
  if (fiscalqrcode) document.sale_qrcode = fiscalqrcode
  if (fiscalprotocol) {
    document.sale_protocol = fiscalprotocol
    document.fiscal_reason = null
  }
  if (fiscalstatus) document.fiscal_status = fiscalstatus
}
