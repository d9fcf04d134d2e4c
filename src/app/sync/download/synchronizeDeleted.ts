/*
 * Asks the Portal page by page for deletions and applies each page to the local tables before
 * requesting the next. A continuation token leads from page to page, and the time of the first one
 * is answered only once all are applied and flushed. An error on the way ends the run with null,
 * while pages already applied stay applied; repeating them does no harm, as the same rows are set
 * inactive or deleted again.
 */
import * as v from 'valibot'
import { db } from '@/helper/Database/database'
import { flushCatalogWrites } from '@/helper/Database/flushCatalogWrites'
import { getErrorMessage } from '@/helper/Function/errors'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { decodeSyncPayload } from '@/sync/client/decodeSyncPayload'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { handleSynchronizeError } from '@/sync/handleSynchronizeError'

const INCOMPLETE_DELETIONS = 'Houve uma falha ao receber as exclusões do servidor.'
const PAGE = 2_000
const WRITE_SLICE = 200

interface Deletion {
  table?: string
  id?: string
}

/** A missing list is an empty one. */
const Deletions = v.nullable(v.array(v.looseObject({})))

interface DeletionsAnswer {
  data?: string
  next?: { continuation?: string } | null
}

/**
 * Takes out of the local copy what the Portal deleted. Answers the Portal's time of the first page, or null after a
 * failure, which is dealt with here: the same deletions are asked for again next time.
 */
export async function synchronizeDeleted(full: boolean): Promise<string | null> {
  try {
    return await downloadDeletions(full ? null : (getLocalSettings().synchronization?.deletedSynchronizedAt ?? null))
  } catch (error) {
    const failure = 'Erro ao sincronizar exclusões de produtos'
    writeNativeLog(`${failure}: ${getErrorMessage(error)}`, 'ERROR')
    // A 404 is only written to the log; other failures also go to the shared error handling.
    if (getHttpStatus(error) !== 404) handleSynchronizeError(error, failure)
    return null
  }
}

async function downloadDeletions(since: string | null): Promise<string> {
  let startedAt: string | undefined
  let continuation: string | undefined
  for (;;) {
    const request = { limit: PAGE, synchronization: since, followemptypage: true, continuation }
    const answer = await server.post<DeletionsAnswer>('/synchronize/deleted', request)
    const { data } = requireAnswer(answer, INCOMPLETE_DELETIONS)
    if (!data.data) throw new Error(INCOMPLETE_DELETIONS)
    startedAt ??= data.time

    const deletions = await decodeSyncPayload(data.data)
    if (!v.is(Deletions, deletions)) throw new Error(INCOMPLETE_DELETIONS)
    if (deletions) await applyDeletions(deletions)

    const next = data.next?.continuation
    // An empty page doesn't end the loop as long as its token is new. If the request carried "a"
    // and the answer is empty with "a" again, the next request would be the same, so the loop
    // stops.
    const isStuck = deletions?.length === 0 && next === continuation
    if (!next || !deletions || isStuck) break
    continuation = next
  }
  // Reached only after the last page, and before the time is answered, so a failing flush also
  // ends in null.
  await flushCatalogWrites()
  return startedAt
}

/** Documents still point to deleted products and categories, so these only become inactive; the rest goes. */
const DELETE_RECORDS: Readonly<Record<string, (ids: string[]) => Promise<unknown>>> = {
  product: async ids => db.product.where('idproduct').anyOf(ids).modify({ active: 0 }),
  category: async ids => db.category.where('idcategory').anyOf(ids).modify({ active: 0 }),
  productcode: async ids => db.productcode.bulkDelete(ids),
  pricelistproduct: async ids => db.pricelistproduct.bulkDelete(ids),
  pricelist: async ids => db.pricelist.bulkDelete(ids),
}

async function applyDeletions(deletions: readonly Deletion[]): Promise<void> {
  // Entries without an id, or for a table not listed in `DELETE_RECORDS`, are passed over.
  for (const [table, deleteRecords] of Object.entries(DELETE_RECORDS)) {
    const ids = deletions.flatMap(deletion => (deletion.table === table && deletion.id ? [deletion.id] : []))
    // Each slice is awaited before the next: 450 ids become writes of 200, 200 and 50.
    for (let start = 0; start < ids.length; start += WRITE_SLICE) {
      await deleteRecords(ids.slice(start, start + WRITE_SLICE))
    }
  }
}
