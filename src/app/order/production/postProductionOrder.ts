import { AxiosError } from 'axios'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'

/** The customer's change waits for this answer. */
const SENDING_LIMIT_MS = 8_000

interface OrderOptions {
  /** The operator sends it again. */
  manual?: boolean
  salePriority?: boolean
  /** All of the sale when absent. */
  lines?: readonly DocumentProductRecord[]
}

/** Has the Portal print a stored sale at the places that prepare its items; answers what it said. */
export async function postProductionOrder(
  document: DocumentRecord,
  { manual, salePriority = false, lines }: OrderOptions,
): Promise<unknown> {
  if (navigator.onLine === false) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK)
  const request = {
    document: { ...document, priority: salePriority },
    documentproduct: lines ?? (await readDocumentLines(document.iddocument)),
    localdate: dateLibrary(trustedNow()).format('YYYY-MM-DD'),
    ...(manual && { manual }),
  }
  return requireAnswer(await server.post('/presale/document/print', request, { timeout: SENDING_LIMIT_MS })).data
}

export function readDocumentLines(iddocument: string): Promise<DocumentProductRecord[]> {
  return db.documentproduct.where('iddocument').equals(iddocument).sortBy('sequential')
}
