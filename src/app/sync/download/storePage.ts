import type { Table } from 'dexie'
import { db } from '@/helper/Database/database'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import { type DownloadedTable, TABLE_TRANSFERS } from './tables'

/** Short writes: a scan never waits long for its turn at the table, and the window answers keys in between. */
const WRITE_SLICE = 100

/** A record as the Portal sends it. */
export interface SentRecord {
  reference: string
  [field: string]: unknown
}

/** Writes one page of a download. */
export async function storePage(table: DownloadedTable, records: SentRecord[]): Promise<void> {
  const target: Table = db.table(table)
  // The page prepares the next slice while the browser's database writes the last one.
  let previous: PromiseLike<unknown> | undefined
  for (let start = 0; start < records.length; start += WRITE_SLICE) {
    const slice = records.slice(start, start + WRITE_SLICE).map(record => toStoredRecord(table, record))
    const current = target.bulkPut(slice)
    // Awaited one turn later: until then the browser must not report a failure as unhandled.
    current.catch(() => undefined)
    await previous
    previous = current
  }
  await previous
}

function toStoredRecord(table: DownloadedTable, { reference, ...fields }: SentRecord): Record<string, unknown> {
  fields[TABLE_TRANSFERS[table].idField] = reference
  if (table === 'productcode') fields.normalizedcode = normalizeProductCode(fields.code)
  return fields
}
