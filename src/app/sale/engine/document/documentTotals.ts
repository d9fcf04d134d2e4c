import { db } from '@/helper/Database/database'
import { parseNumber } from '@/helper/Function/numbers'

/** The totals of the stored documents, which no index offers alone. A document's total never changes: each is read once. */

const BATCH = 100
const totals = new Map<string, number>()
const reading: { last: Promise<void> } = { last: Promise.resolve() }

export const getKnownTotal = (iddocument: string) => totals.get(iddocument)

/** Whether reading the unknown ones takes longer than anybody wants to wait. */
export function isHistoryUnread(iddocuments: readonly string[]): boolean {
  return listUnknown(iddocuments).length > BATCH
}

/** One reading at a time: the next one has little left to do. */
export function readTotals(iddocuments: readonly string[]): Promise<void> {
  reading.last = Promise.allSettled([reading.last]).then(() => readUnknown(iddocuments))
  return reading.last
}

const listUnknown = (iddocuments: readonly string[]) => iddocuments.filter(id => !totals.has(id))

async function readUnknown(iddocuments: readonly string[]): Promise<void> {
  if (isHistoryUnread(iddocuments)) {
    // This index holds the totals of all documents with an access key.
    await db.document.orderBy('[sale_key+total_document]').eachKey((key, { primaryKey }) => {
      const [, total] = key as unknown as [saleKey: string, total: number]
      totals.set(primaryKey, total)
    })
  }
  const unknown = listUnknown(iddocuments)
  for (let start = 0; start < unknown.length; start += BATCH) {
    for (const document of await db.document.bulkGet(unknown.slice(start, start + BATCH))) {
      if (document) totals.set(document.iddocument, parseNumber(document.total_document) ?? 0)
    }
  }
}
