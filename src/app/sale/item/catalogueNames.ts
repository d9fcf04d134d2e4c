import Dexie, { type IndexableType } from 'dexie'
import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { removeAccents } from '@/helper/Function/text'

/**
 * The names of the whole catalogue, in the order of the names. They are kept in memory: a search looks through them in
 * the time of a frame and asks the database only for the products that it shows.
 */
export interface CatalogueNames {
  ids: string[]
  /** As `foldName` writes them. */
  texts: string[]
}

/** What a search compares: " CAFE " for "café". */
export const foldName = (name: string) => ` ${removeAccents(name).toUpperCase()} `

/** From this size on, a search does not wait for the names that a synchronization has just changed. */
const LARGE_CATALOGUE = 2000
/** A download changes the catalogue page after page: its names are read again after this time. */
const REFRESH_INTERVAL_MS = 10_000

const latest = { names: null as CatalogueNames | null, readAt: 0 }

export async function getCatalogueNames(): Promise<CatalogueNames> {
  const { names, readAt } = latest
  const isLarge = names !== null && names.ids.length > LARGE_CATALOGUE
  if (isLarge && performance.now() - readAt < REFRESH_INTERVAL_MS) return names
  const current = readCurrentNames()
  return isLarge ? names : current
}

/** Reads the names, or those of a catalogue that changed, before a search needs them. */
export function prepareProductSearch(): void {
  readCurrentNames().catch(() => {}) // A search reads them again, and tells when it cannot.
}

const readCurrentNames = () => readUntilChanged('catalogueNames', ['product'], readCatalogueNames)

/**
 * So many names are read in one transaction. A large catalogue in a single one takes seconds: a download's write would
 * wait for its end, and every scan and price checker behind that write.
 */
const READ_SLICE = 500

async function readCatalogueNames(): Promise<CatalogueNames> {
  // By id: a product that is renamed between two slices may be met in both.
  const texts = new Map<string, string>()
  let after: IndexableType | null = Dexie.minKey
  while (after !== null) after = await readNamesAfter(after, texts)
  const names: CatalogueNames = { ids: [...texts.keys()], texts: [...texts.values()] }
  Object.assign(latest, { names, readAt: performance.now() })
  return names
}

/** Adds the next slice of names, and answers the last of them; null at the end of the catalogue. */
async function readNamesAfter(after: IndexableType, texts: Map<string, string>): Promise<IndexableType | null> {
  const names: IndexableType[] = []
  const add = (name: IndexableType, id: IndexableType) => texts.set(String(id), foldName(String(name)))
  await db.product
    .where('name')
    .above(after)
    .limit(READ_SLICE)
    .eachKey((name, { primaryKey }) => {
      names.push(name)
      add(name, primaryKey)
    })
  if (names.length < READ_SLICE) return null
  // The slice may have ended among products of the same name.
  const last = names[READ_SLICE - 1]
  for (const id of await db.product.where('name').equals(last).primaryKeys()) add(last, id)
  return last
}
