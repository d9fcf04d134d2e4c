import Dexie, { type Table } from 'dexie'
import { db } from '@/helper/Database/database'
import type { DownloadedTable } from './tables'

/** A scan never waits long for its turn at the table. */
const SLICE = 500

/**
 * Deletes what a complete download did not bring. Only at its end: were the table emptied for the first page, a line that
 * breaks behind it would leave the shop without most of its products.
 */
export async function deleteMissing(table: DownloadedTable, received: ReadonlySet<string>): Promise<void> {
  const target: Table<unknown, string> = db.table(table)
  // Some ids are numbers, which stand before all texts.
  const readIds = (after: unknown) => target.where(':id').above(after).limit(SLICE).primaryKeys()
  for (let ids = await readIds(Dexie.minKey); ids.length > 0; ids = await readIds(ids[ids.length - 1])) {
    const missing = ids.filter(id => !received.has(id))
    if (missing.length === 0) continue
    if (table === 'paymentmethod') {
      // The closing still counts what was paid with such a method during the shift.
      await db.paymentmethod.where('idpaymentmethod').anyOf(missing).modify({ active: 0 })
      continue
    }
    await target.bulkDelete(missing)
  }
}
