import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { isNumeric } from '@/helper/Function/numbers'
import type { FoundProduct } from '@/type/SceneSale'
import { type CatalogueNames, foldName, getCatalogueNames } from './catalogueNames'
import { dropLeadingZeros, isDigits } from './findProductByCode'
import { getNewestCode, readProductCodes, readProductsWithCodes } from './productCodes'

const MAX_PRODUCTS = 100
/** A smaller catalogue is searched by any part of a name, a larger one by the beginnings of its words. */
const WORD_SEARCH_FROM = 500
/** A larger catalogue has too many answers to one or two letters. */
const SHORT_SEARCH_UNTIL = 20_000
const SHORT_TEXT = 3

/** The newest search; an older one answers false. */
const search: { token: symbol | null } = { token: null }

export interface SearchOptions {
  limit?: number
  /** Off where no codes are shown: they take as long to read as the products. */
  withCodes?: boolean
}

/**
 * Active products whose names hold all the words, or whose code is the text, by name. False once a newer search began.
 */
export async function searchProductsByName(
  text: string,
  { limit = MAX_PRODUCTS, withCodes = true }: SearchOptions = {},
): Promise<FoundProduct[] | false> {
  const names = await getCatalogueNames()
  const words = foldName(text).split(/\s+/).filter(Boolean)
  // Also for a text that is still too short: the next letter has only these names to look through.
  const places = words.length > 0 ? findNames(names, getTests(names, words, !isNumeric(text))) : []
  if (names.ids.length > SHORT_SEARCH_UNTIL && text.length < SHORT_TEXT) return []
  const token = Symbol('name search')
  search.token = token
  const request = { limit, withCodes, isOver: () => search.token !== token }

  // The text is seldom a code: the products are read while the codes are looked through.
  const [idsOfCode, products] = await Promise.all([
    words.length === 0 || /\s/.test(text) ? new Set<string>() : findIdsByCode(text),
    readFirstActive(names, places, request),
  ])
  if (request.isOver()) return false
  if (idsOfCode.size === 0) return products
  const placesOfCode = [...idsOfCode].map(id => names.ids.indexOf(id))
  const matches = new Set([...placesOfCode, ...findNames(names, getTests(names, words, false))])
  return readFirstActive(
    names,
    [...matches].sort((a, b) => a - b),
    request,
  )
}

function listPlaces({ ids }: CatalogueNames): number[] {
  const places: number[] = []
  // Counting by hand: an iterator takes as long as the search itself.
  for (let place = 0; place < ids.length; place += 1) places.push(place)
  return places
}

/** The names found last. Who types on narrows the search down, and need not wait for the whole catalogue again. */
const found = { names: null as CatalogueNames | null, tests: [] as string[], places: [] as number[] }

/** The places of the names that hold all these pieces. */
function findNames(names: CatalogueNames, tests: string[]): number[] {
  const isNarrower = found.names === names && found.tests.every((test, index) => tests[index]?.startsWith(test))
  let places = isNarrower ? found.places : listPlaces(names)
  for (const test of tests) places = places.filter(place => names.texts[place]?.includes(test))
  Object.assign(found, { names, tests, places })
  return places
}

/**
 * Reads what the next letter can show, while the operator is on the way to it: so the list is there in the next frame.
 */
export async function readAheadOfTyping(text: string, { limit, withCodes }: Required<SearchOptions>): Promise<void> {
  const { places } = found
  for (const ids of listByNextLetter(text, limit)) {
    // A key that comes meanwhile waits for one letter's products at most.
    if (found.places !== places) return
    await readFoundProducts(ids, withCodes)
  }
}

/** Of the names found last, the first products for each letter that can follow the text. */
function listByNextLetter(text: string, limit: number): string[][] {
  const { names, tests, places } = found
  const end = /\s$/.test(text) ? ' ' : tests.at(-1)
  if (!names || !end) return []
  const idsOfLetter = new Map<string, string[]>()
  for (const place of places) {
    const name = names.texts[place] ?? ''
    const id = names.ids[place] ?? ''
    for (let at = name.indexOf(end); at >= 0; at = name.indexOf(end, at + 1)) {
      const letter = name.charAt(at + end.length)
      const ids = idsOfLetter.get(letter) ?? []
      if (ids.length < limit && !ids.includes(id)) idsOfLetter.set(letter, [...ids, id])
    }
  }
  return [...idsOfLetter.values()]
}

/** Inactive products fall out after reading, so there may have to be more than one batch. */
async function readFirstActive(
  { ids }: CatalogueNames,
  places: readonly number[],
  { limit, withCodes, isOver }: Required<SearchOptions> & { isOver: () => boolean },
): Promise<FoundProduct[] | false> {
  const products: FoundProduct[] = []
  for (let start = 0; start < places.length && products.length < limit; start += limit) {
    const found = places.slice(start, start + limit).map(place => ids[place] ?? '')
    const batch = await readFoundProducts(found, withCodes)
    if (isOver()) return false
    products.push(...batch.filter(product => product.active))
  }
  return products.slice(0, limit)
}

/** More than a cashier looks at in a day. */
const MAX_KNOWN_PRODUCTS = 5000

/** Most of the products were already there a letter ago. */
async function readFoundProducts(ids: readonly string[], withCodes: boolean): Promise<FoundProduct[]> {
  const name = withCodes ? 'foundProductsWithCodes' : 'foundProducts'
  const known = await readUntilChanged(name, ['product', 'productcode'], async () => new Map<string, FoundProduct>())
  if (known.size > MAX_KNOWN_PRODUCTS) known.clear()
  const unknown = ids.filter(id => !known.has(id))
  const products = withCodes ? await readWithNewestCodes(unknown) : await db.product.bulkGet(unknown)
  for (const product of products) if (product) known.set(product.idproduct, product)
  return ids.flatMap(id => known.get(id) ?? [])
}

async function readWithNewestCodes(ids: readonly string[]): Promise<FoundProduct[]> {
  const products = await readProductsWithCodes(ids)
  return Promise.all(
    products.map(async product => ({ ...product, code: getNewestCode(await readProductCodes(product))?.code })),
  )
}

/** The pieces of a folded name to look for: the beginnings of words, or any part where no word begins so. */
function getTests(names: CatalogueNames, words: readonly string[], mayFallBack: boolean): string[] {
  if (names.texts.length < WORD_SEARCH_FROM) return [...words]
  return words.map(word => (mayFallBack && !isBeginning(names, word) ? word : ` ${word}`))
}

/** Whether a word begins so anywhere in the catalogue. The names found a letter ago nearly always tell. */
function isBeginning(names: CatalogueNames, word: string): boolean {
  const hasWord = (name: string | undefined) => name?.includes(` ${word}`)
  if (found.names === names) {
    if (found.places.some(place => hasWord(names.texts[place]))) return true
    // No word began with the letters before this one.
    if (found.tests.some(test => word.startsWith(test))) return false
  }
  return names.texts.some(hasWord)
}

/** The whole text as a code, whatever its letters' case; digits also without their leading zeros. */
async function findIdsByCode(text: string): Promise<Set<string>> {
  const codes = db.productcode.where('code')
  const rows = await (isDigits(text) ? codes.equals(text) : codes.equalsIgnoreCase(text)).toArray()
  if (rows.length === 0 && isDigits(text)) {
    const same = await db.productcode.where('normalizedcode').equals(dropLeadingZeros(text)).toArray()
    rows.push(...same)
  }
  return new Set(rows.map(({ idproduct }) => idproduct))
}
