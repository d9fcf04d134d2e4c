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

const NO_IDS: ReadonlySet<string> = new Set()

/** The newest search; an older one answers false. */
const search: { token: symbol | null } = { token: null }

/** Active products whose names hold all the words, or whose code is the text, by name; false once a newer search began. */
export async function searchProductsByName(text: string, limit = MAX_PRODUCTS): Promise<FoundProduct[] | false> {
  const names = await getCatalogueNames()
  if (names.ids.length > SHORT_SEARCH_UNTIL && text.length < SHORT_TEXT) return []
  const token = Symbol('name search')
  search.token = token
  const isOver = () => search.token !== token

  const words = foldName(text).split(/\s+/).filter(Boolean)
  if (words.length === 0) return []
  // The text is seldom a code: the names are looked through while the codes are.
  const [idsOfCode, products] = await Promise.all([
    /\s/.test(text) ? NO_IDS : findIdsByCode(text),
    findProducts(names, getTests(names, words, !isNumeric(text)), NO_IDS, limit, isOver),
  ])
  if (isOver()) return false
  return idsOfCode.size === 0 ? products : findProducts(names, getTests(names, words, false), idsOfCode, limit, isOver)
}

async function findProducts(
  names: CatalogueNames,
  tests: readonly string[],
  idsOfCode: ReadonlySet<string>,
  limit: number,
  isOver: () => boolean,
): Promise<FoundProduct[] | false> {
  const isMatch = (name: string, id: string) => tests.every(part => name.includes(part)) || idsOfCode.has(id)
  const found: FoundProduct[] = []
  for (const ids of findInBatches(names, isMatch, limit)) {
    const batch = await readFoundProducts(ids)
    if (isOver()) return false
    found.push(...batch.filter(product => product.active))
    if (found.length >= limit) break
  }
  return found.slice(0, limit)
}

/** More than a cashier looks at in a day. */
const MAX_KNOWN_PRODUCTS = 5000

/** The products with their newest codes. Most of them were already there a letter ago. */
async function readFoundProducts(ids: readonly string[]): Promise<FoundProduct[]> {
  const known = await readUntilChanged('foundProducts', ['product', 'productcode'], async () => {
    return new Map<string, FoundProduct>()
  })
  if (known.size > MAX_KNOWN_PRODUCTS) known.clear()
  for (const product of await readProductsWithCodes(ids.filter(id => !known.has(id)))) {
    known.set(product.idproduct, { ...product, code: getNewestCode(await readProductCodes(product))?.code })
  }
  return ids.flatMap(id => known.get(id) ?? [])
}

/** The pieces of a folded name to look for: the beginnings of words, or any part where no word begins so. */
function getTests({ texts }: CatalogueNames, words: readonly string[], mayFallBack: boolean): string[] {
  if (texts.length < WORD_SEARCH_FROM) return [...words]
  return words.map(word => {
    const beginning = ` ${word}`
    return mayFallBack && !texts.some(name => name.includes(beginning)) ? word : beginning
  })
}

/** Inactive products fall out later, so there may have to be more than one batch. */
function* findInBatches({ ids, texts }: CatalogueNames, isMatch: (name: string, id: string) => boolean, size: number) {
  let batch: string[] = []
  // Counting by hand: an iterator makes a pair for each of 100,000 names, at every letter.
  for (let index = 0; index < ids.length; index += 1) {
    const id = ids[index] ?? ''
    if (!isMatch(texts[index] ?? '', id)) continue
    batch.push(id)
    if (batch.length < size) continue
    yield batch
    batch = []
  }
  if (batch.length) yield batch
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
