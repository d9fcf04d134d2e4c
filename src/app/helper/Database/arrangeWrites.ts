import type Dexie from 'dexie'

/** Tables with a hundred thousand rows that can be fetched from the Portal again. */
const CATALOG_TABLES: readonly string[] = ['product', 'productcode', 'pricelistproduct']

/** Every write takes this table, too, so that the browser lets each wait for the one before. Hardly anybody reads it. */
const SHARED_TABLE = 'uselessnumber'

/**
 * Writes go one at a time: after a power cut between two that were unfinished, the browser takes the whole database for
 * damaged and deletes it.
 *
 * Those of the catalogue alone don't wait for the disk: hundreds of them in a row would take minutes. They are on it
 * once any later write of another table has finished.
 */
export function arrangeWrites(database: Dexie): void {
  database.use({
    stack: 'dbcore',
    name: 'arrangeWrites',
    create: core => ({
      ...core,
      transaction: (tables, mode, options) => {
        if (mode !== 'readwrite') return core.transaction(tables, mode, options)
        const isCatalog = tables.every(table => CATALOG_TABLES.includes(table))
        const claimed = [...new Set([...tables, SHARED_TABLE])]
        return core.transaction(claimed, mode, isCatalog ? { ...options, durability: 'relaxed' } : options)
      },
    }),
  })
}
