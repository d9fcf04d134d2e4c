import type { Table } from 'dexie'
import { db } from '@/helper/Database/database'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import { getAppVersion } from '@/helper/Function/platform'
import { indexProductNames } from '@/helper/Function/product/localProducts'
import { readStoredSettings } from '@/helper/Function/settings/loadSettings'
import { decodeSyncPayload } from '@/sync/client/decodeSyncPayload'
import { type PortalFields, server } from '@/sync/client/PortalClient'
import { INCOMPLETE_ANSWER, requireAnswer } from '@/sync/client/requireAnswer'
import type { ProductRecord } from '@/type/database'
import { type DownloadedTable, TABLE_TRANSFERS } from './tables'

/** Short writes: a scan never waits long for its turn at the table, and the window answers keys in between. */
const WRITE_SLICE = 100
/** A product has several words. */
const NAME_SLICE = 25

/** What a download received, for whoever reports on it. */
export interface DownloadStatistics {
  count: number
  /** Pages with records. */
  pages: number
  /** It went on where a broken line had stopped it. */
  resumed: boolean
}

export const noStatistics = (): DownloadStatistics => ({ count: 0, pages: 0, resumed: false })

/** A record as the Portal sends it. */
interface SentRecord {
  reference: string
  [field: string]: unknown
}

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
  const pages =
    full && table === 'productcode' ? codesOfLocalProducts() : changedRecords(table, since, interrupted?.lastid)
  for await (const { time, records } of readAhead(pages)) {
    startedAt ??= time
    if (records.length === 0) continue
    await storePage(table, records, { isFull: full, isFirst: stats.pages === 0 })
    stats.pages += 1
    stats.count += records.length
    if (isResumable && !full) {
      const count = (interrupted?.count ?? 0) + stats.count
      const progress: Progress = { since, startedAt, lastid: records[records.length - 1].reference, count }
      await db.meta.put({ key: progressKey, value: progress })
    }
  }
  if (isResumable) await finishOnDisk(progressKey)
  return startedAt
}

/**
 * Writes of the large tables don't wait for the disk. This one does and takes them along, before the marker says that
 * they are there.
 */
async function finishOnDisk(progressKey: string): Promise<void> {
  await db.transaction('rw', db.meta, async () => {
    await db.meta.put({ key: progressKey, value: null })
    await db.meta.delete(progressKey)
  })
}

/** Asks for the next page while the last one is being stored. */
async function* readAhead(pages: AsyncGenerator<Page>): AsyncGenerator<Page> {
  let next = pages.next()
  for (;;) {
    const { done, value } = await next
    if (done) return
    next = pages.next()
    // A failure is met when its turn comes; until then it is not one that nobody awaits.
    next.catch(() => undefined)
    yield value
  }
}

function readMarker(table: DownloadedTable): string | null {
  const { markerKey } = TABLE_TRANSFERS[table]
  const { synchronization } = readStoredSettings()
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
  let lastProduct = ''
  for (;;) {
    const idproduct = await db.product.where('idproduct').above(lastProduct).limit(pageSize).primaryKeys()
    if (idproduct.length === 0) return
    yield await fetchPage('productcode', { idproduct })
    lastProduct = idproduct[idproduct.length - 1]
  }
}

async function fetchPage(table: DownloadedTable, fields: PortalFields): Promise<Page> {
  const request = { version: await getAppVersion(), ...fields }
  const { data } = requireAnswer(await server.post<{ data?: string }>(`/synchronize/${table}`, request))
  if (!data.data) throw new Error(INCOMPLETE_ANSWER)
  const records = await decodeSyncPayload<SentRecord[] | null>(data.data)
  return { time: data.time, records: records ?? [] }
}

interface PagePlace {
  isFull: boolean
  isFirst: boolean
}

async function storePage(table: DownloadedTable, records: SentRecord[], { isFull, isFirst }: PagePlace): Promise<void> {
  const target: Table = db.table(table)
  const tables = table === 'product' ? [target, db.productname] : [target]

  const write = async () => {
    for (let start = 0; start < records.length; start += WRITE_SLICE) {
      const slice = records.slice(start, start + WRITE_SLICE).map(record => toStoredRecord(table, record))
      await db.transaction('rw', tables, async () => {
        if (table === 'product') await indexNames(slice as unknown as ProductRecord[], isFull)
        await target.bulkPut(slice)
      })
    }
  }
  if (!isFull || !isFirst) return write()
  // The old catalogue goes only together with the first page of the new one.
  await db.transaction('rw', tables, async () => {
    for (const outdated of tables) await outdated.clear()
    await write()
  })
}

function toStoredRecord(table: DownloadedTable, { reference, ...fields }: SentRecord): Record<string, unknown> {
  const record = { ...fields, [TABLE_TRANSFERS[table].idField]: reference }
  return table === 'productcode' ? { ...record, normalizedcode: normalizeProductCode(fields.code) } : record
}

/** Keeps the search by name current; most changes are of prices and leave the names alone. */
async function indexNames(products: ProductRecord[], isFull: boolean): Promise<void> {
  if (isFull) return indexInSlices(products, false)
  const stored = await db.product.bulkGet(products.map(({ idproduct }) => idproduct))
  const added = products.filter((_, index) => !stored[index])
  // A product that was deleted lost its words; it may come back under the same name.
  const renamed = products.filter((product, index) => {
    const before = stored[index]
    return before && (before.name !== product.name || !before.active)
  })
  await indexInSlices(added, false)
  await indexInSlices(renamed, true)
}

async function indexInSlices(products: ProductRecord[], replace: boolean): Promise<void> {
  for (let start = 0; start < products.length; start += NAME_SLICE) {
    await indexProductNames(products.slice(start, start + NAME_SLICE), replace)
  }
}
