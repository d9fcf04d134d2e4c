import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { removeAccents } from '@/helper/Function/text'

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

/** The first so many of these products by name; one that is too new to have its name here is left out. */
export async function takeFirstByName(ids: readonly string[], count: number): Promise<string[]> {
  const names = await getCatalogueNames()
  const wanted = new Set(ids)
  const found: { id: string; text: string }[] = []
  names.ids.forEach((id, index) => {
    if (wanted.has(id)) found.push({ id, text: names.texts[index] ?? '' })
  })
  found.sort((a, b) => (a.text < b.text ? -1 : 1))
  return found.slice(0, count).map(({ id }) => id)
}

/** Reads the names, or those of a catalogue that changed, before a search needs them. */
export function prepareProductSearch(): void {
  readCurrentNames().catch(() => {}) // A search reads them again, and tells when it cannot.
}

const readCurrentNames = () => readUntilChanged('catalogueNames', ['product'], readCatalogueNames)

async function readCatalogueNames(): Promise<CatalogueNames> {
  const names: CatalogueNames = { ids: [], texts: [] }
  await db.product.orderBy('name').eachKey((name, { primaryKey }) => {
    names.ids.push(String(primaryKey))
    names.texts.push(foldName(String(name)))
  })
  Object.assign(latest, { names, readAt: performance.now() })
  return names
}
