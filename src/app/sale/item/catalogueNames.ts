import Dexie from 'dexie'
import { db } from '@/helper/Database'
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

/** From this size on, a search does not wait for the names that a synchronization has just changed. */
const LARGE_CATALOGUE = 20_000

const catalogue = {
  names: null as CatalogueNames | null,
  reading: null as Promise<CatalogueNames> | null,
  isOutdated: true,
  isWatched: false,
}

/** What a search compares: the word "café" begins at " CAFE". */
export const foldName = (name: string) => ` ${removeAccents(name).toUpperCase()}`

export async function getCatalogueNames(): Promise<CatalogueNames> {
  watchCatalogue()
  const { names } = catalogue
  if (names && !catalogue.isOutdated && !catalogue.reading) return names
  catalogue.reading ??= readCatalogueNames().finally(() => {
    catalogue.reading = null
  })
  return names && names.ids.length > LARGE_CATALOGUE ? names : catalogue.reading
}

async function readCatalogueNames(): Promise<CatalogueNames> {
  // A change from here on may come too late for this reading.
  catalogue.isOutdated = false
  const names: CatalogueNames = { ids: [], texts: [] }
  await db.product.orderBy('name').eachKey((name, { primaryKey }) => {
    names.ids.push(String(primaryKey))
    names.texts.push(foldName(String(name)))
  })
  catalogue.names = names
  return names
}

function watchCatalogue(): void {
  if (catalogue.isWatched) return
  catalogue.isWatched = true
  const productTable = `idb://${db.name}/${db.product.name}/`
  Dexie.on('storagemutated', changes => {
    if (Object.keys(changes).some(part => part.startsWith(productTable))) catalogue.isOutdated = true
  })
}
