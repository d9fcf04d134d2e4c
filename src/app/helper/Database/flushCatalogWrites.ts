import { db } from './database'

/**
 * Writes of the catalogue don't wait for the disk. This one does, and takes them along. To be called before a marker
 * outside the database says that they are there.
 */
export async function flushCatalogWrites(): Promise<void> {
  const key = 'catalogFlush'
  await db.transaction('rw', db.meta, async () => {
    await db.meta.put({ key, value: null })
    await db.meta.delete(key)
  })
}
