import Dexie from 'dexie'
import * as v from 'valibot'
import { db } from '@/helper/Database/database'
import { flushCatalogWrites } from '@/helper/Database/flushCatalogWrites'
import { getAppVersion } from '@/helper/Function/platform'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import type { PortalFields } from '@/sync/client/PortalClient'
import { INCOMPLETE_ANSWER } from '@/sync/client/requireAnswer'
import { deleteMissing } from './deleteMissing'
import { fetchPayload } from './fetchPayload'
import { type SentRecord, storePage } from './storePage'
import { type DownloadedTable, TABLE_TRANSFERS } from './tables'

/** What a download received, for whoever reports on it. */
export interface DownloadStatistics {
  count: number
  /** It went on where a broken line had stopped it. */
  resumed: boolean
}

export const noStatistics = (): DownloadStatistics => ({ count: 0, resumed: false })

/** Records as the Portal sends them; a missing list is an empty one. */
const SentRecords = v.nullable(v.array(v.object({ reference: v.union([v.string(), v.number()]) })))

interface Page {
  /** The Portal's time, kept as the text it sent. */
  time: string
  records: SentRecord[]
}

/** How far a download came, kept in `meta` until it is complete. */
interface Progress {
  /** The marker it asked from. */
  since: string | null
  startedAt: string
  lastid: string
  count: number
}

/**
 * Brings the local copy of a table up to date, page by page: what changed since the last complete download or, with
 * `full`, everything. Answers the Portal's time at its start, which becomes the table's marker, so that what changes
 * meanwhile comes with the next one.
 */
export async function downloadTable(
  table: DownloadedTable,
  full = false,
  stats: DownloadStatistics = noStatistics(),
): Promise<string | null> {
  Object.assign(stats, noStatistics())
  const { isResumable } = TABLE_TRANSFERS[table]
  const progressKey = `syncProgress:${table}`
  const since = full ? null : readMarker(table)
  if (isResumable && full) await db.meta.delete(progressKey)
  const interrupted = isResumable && !full ? await findProgress(progressKey, since) : null
  stats.resumed = interrupted !== null

  let startedAt = interrupted?.startedAt ?? null
  const received = new Set<string>()
  const pages =
    full && table === 'productcode' ? codesOfLocalProducts() : changedRecords(table, since, interrupted?.lastid)
  for await (const { time, records } of readAhead(pages)) {
    startedAt ??= time
    if (records.length === 0) continue
    await storePage(table, records)
    if (full) for (const { reference } of records) received.add(reference)
    stats.count += records.length
    if (isResumable && !full) {
      const count = (interrupted?.count ?? 0) + stats.count
      const progress: Progress = { since, startedAt, lastid: records[records.length - 1].reference, count }
      await db.meta.put({ key: progressKey, value: progress })
    }
  }
  if (received.size > 0) await deleteMissing(table, received)
  if (isResumable) {
    await db.meta.delete(progressKey)
    await flushCatalogWrites()
  }
  return startedAt
}

/** Asks for the next page while the last one is being stored. */
async function* readAhead(pages: AsyncGenerator<Page>): AsyncGenerator<Page> {
  let next = pages.next()
  for (;;) {
    const { done, value } = await next
    if (done) return
    next = pages.next()
    // Awaited in the next turn: until then the browser must not report a failure as unhandled.
    next.catch(() => undefined)
    yield value
  }
}

function readMarker(table: DownloadedTable): string | null {
  const { markerKey } = TABLE_TRANSFERS[table]
  const { synchronization } = getLocalSettings()
  return (markerKey && synchronization?.[markerKey]) || null
}

/** An interrupted download goes on only from the same marker: after a reset everything is asked for again. */
async function findProgress(progressKey: string, since: string | null): Promise<Progress | null> {
  const progress = (await db.meta.get(progressKey))?.value as Partial<Progress> | undefined
  if (!progress?.lastid || !progress.startedAt || (progress.since ?? null) !== since) return null
  return { since, startedAt: progress.startedAt, lastid: progress.lastid, count: progress.count ?? 0 }
}

/** Only an empty page is the last one; a short one is not. */
async function* changedRecords(
  table: DownloadedTable,
  since: string | null,
  resumeAfter: string | null = null,
): AsyncGenerator<Page> {
  const { pageSize: limit } = TABLE_TRANSFERS[table]
  let lastid = resumeAfter
  for (let offset = 0; ; offset += limit) {
    const page = await fetchPage(table, { limit, offset, lastid, synchronization: since })
    yield page
    if (page.records.length === 0) return
    lastid = page.records[page.records.length - 1].reference
  }
}

/** Thousands of products in a row may have no code, so only the end of the products ends this one. */
async function* codesOfLocalProducts(): AsyncGenerator<Page> {
  const { pageSize } = TABLE_TRANSFERS.productcode
  let lastProduct: unknown = Dexie.minKey
  for (;;) {
    const idproduct = await db.product.where('idproduct').above(lastProduct).limit(pageSize).primaryKeys()
    if (idproduct.length === 0) return
    yield await fetchPage('productcode', { idproduct })
    lastProduct = idproduct[idproduct.length - 1]
  }
}

async function fetchPage(table: DownloadedTable, fields: PortalFields): Promise<Page> {
  const request = { version: await getAppVersion(), ...fields }
  const { time, payload: records } = await fetchPayload(`/synchronize/${table}`, request)
  // Before anything is written: a full download deletes what it did not bring.
  if (!v.is(SentRecords, records)) throw new Error(INCOMPLETE_ANSWER)
  return { time, records: (records ?? []) as SentRecord[] }
}
