/** The last number of each series that the tax authority does not give, by the operation of its documents. */

import { db } from './database'

const PREFIX = 'lastNonFiscalNumber:'

export const getSeriesKey = (operation: string) => PREFIX + operation

export async function readSeriesNumbers(): Promise<Record<string, number>> {
  const rows = await db.meta.where('key').startsWith(PREFIX).toArray()
  return Object.fromEntries(rows.map(({ key, value }) => [key.slice(PREFIX.length), Number(value) || 0]))
}

/** The numbers up to these were given, although the database does not know of it. */
export async function raiseSeriesNumbers(numbers: Record<string, number>): Promise<void> {
  await db.transaction('rw', db.meta, async () => {
    const known = await readSeriesNumbers()
    const higher = Object.entries(numbers).filter(([operation, number]) => number > (known[operation] ?? 0))
    await db.meta.bulkPut(higher.map(([operation, value]) => ({ key: getSeriesKey(operation), value })))
  })
}
