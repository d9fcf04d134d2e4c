import type { Table } from 'dexie'
import { db } from '@/helper/Database/database'
import { SYNCHRONIZATION_SENT } from '@/type/database'

/** Whether a record is still what was read for the request. */
export function isUnchanged(sent: object, stored: object): boolean {
  return JSON.stringify(sent) === JSON.stringify(stored)
}

/**
 * Marks what the Portal accepted. A record that was changed while it was on its way stays waiting, or the Portal would
 * never learn of the change.
 */
export async function markSent<Stored extends { synchronization: number }>(
  table: Table<Stored, string>,
  sent: readonly Stored[],
): Promise<void> {
  const keyPath = table.schema.primKey.keyPath as keyof Stored
  const keys = sent.map(record => String(record[keyPath]))
  await db.transaction('rw', table, async () => {
    const stored = await table.bulkGet(keys)
    const accepted = stored.flatMap((record, index) =>
      record && isUnchanged(sent[index], record) ? [{ ...record, synchronization: SYNCHRONIZATION_SENT }] : [],
    )
    await table.bulkPut(accepted)
  })
}
