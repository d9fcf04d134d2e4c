import { db, readUntilChanged } from '@/helper/Database'
import { removeAccents } from '@/helper/Function'

/**
 * The names of the whole catalogue, in the order of the names. They are kept in memory: a search looks through them in
 * the time of a frame and asks the database only for the products that it shows.
 */
export interface CatalogueNames {
  ids: string[]
  /** In capitals, without accents, each word after a space. */
  texts: string[]
}

/** What a search compares: the word "café" begins at " CAFE". */
export const foldName = (name: string) => ` ${removeAccents(name).toUpperCase()}`

/** From this size on, a search does not wait for the names that a synchronization has just changed. */
const LARGE_CATALOGUE = 20_000
const latest = { names: null as CatalogueNames | null }

export async function getCatalogueNames(): Promise<CatalogueNames> {
  const current = readUntilChanged('catalogueNames', ['product'], readCatalogueNames)
  return latest.names && latest.names.ids.length > LARGE_CATALOGUE ? latest.names : current
}

async function readCatalogueNames(): Promise<CatalogueNames> {
  const names: CatalogueNames = { ids: [], texts: [] }
  await db.product.orderBy('name').eachKey((name, { primaryKey }) => {
    names.ids.push(String(primaryKey))
    names.texts.push(foldName(String(name)))
  })
  latest.names = names
  return names
}
