import type Dexie from 'dexie'

/** Tables with a hundred thousand rows that can be fetched from the Portal again. */
const CATALOG_TABLES: readonly string[] = ['product', 'productcode', 'pricelistproduct']

/**
 * Writes of the catalogue alone don't wait for the disk: hundreds of them in a row would take minutes. They are on it
 * once any later write of another table has finished.
 */
export function relaxCatalogWrites(database: Dexie): void {
  database.use({
    stack: 'dbcore',
    name: 'relaxCatalogWrites',
    create: core => ({
      ...core,
      transaction: (tables, mode, options) => {
        const isCatalog = tables.every(table => CATALOG_TABLES.includes(table))
        return core.transaction(tables, mode, isCatalog ? { ...options, durability: 'relaxed' } : options)
      },
    }),
  })
}
