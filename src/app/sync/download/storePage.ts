import type { Table } from 'dexie'
import { db } from '@/helper/Database/database'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import { indexProductNames } from '@/helper/Function/product/localProducts'
import type { ProductRecord } from '@/type/database'
import { type DownloadedTable, TABLE_TRANSFERS } from './tables'

/** Short writes: a scan never waits long for its turn at the table, and the window answers keys in between. */
const WRITE_SLICE = 100
/** A product has several words. */
const NAME_SLICE = 25

/** A record as the Portal sends it. */
export interface SentRecord {
  reference: string
  [field: string]: unknown
}

/** Writes one page of a download; products together with the words of their names, if so wanted. */
export async function storePage(table: DownloadedTable, records: SentRecord[], withNames: boolean): Promise<void> {
  const writeSlice = (start: number) => {
    const slice = records.slice(start, start + WRITE_SLICE).map(record => toStoredRecord(table, record))
    return withNames ? putWithNames(slice as unknown as ProductRecord[]) : (db.table(table) as Table).bulkPut(slice)
  }
  // The page prepares the next slice while the browser's database writes the last one.
  let previous: PromiseLike<unknown> | undefined
  for (let start = 0; start < records.length; start += WRITE_SLICE) {
    const current = writeSlice(start)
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

/** Most changes are of prices and leave the names alone. */
function putWithNames(products: ProductRecord[]): Promise<void> {
  return db.transaction('rw', db.product, db.productname, async () => {
    const stored = await db.product.bulkGet(products.map(({ idproduct }) => idproduct))
    const added = products.filter((_, index) => !stored[index])
    // A product that was deleted lost its words; it may come back under the same name.
    const renamed = products.filter((product, index) => {
      const before = stored[index]
      return before && (before.name !== product.name || !before.active)
    })
    await indexInSlices(added, false)
    await indexInSlices(renamed, true)
    await db.product.bulkPut(products)
  })
}

async function indexInSlices(products: ProductRecord[], replace: boolean): Promise<void> {
  for (let start = 0; start < products.length; start += NAME_SLICE) {
    await indexProductNames(products.slice(start, start + NAME_SLICE), replace)
  }
}
