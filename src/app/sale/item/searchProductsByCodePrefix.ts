/*
 * Finds products by the start of a typed code. Rows are sorted before they are reduced to one per
 * product, so the code kept is the product's shortest match.
 */
import { db } from '@/helper/Database/database'
import type { FoundProduct } from '@/type/SceneSale'
import { dropLeadingZeros, isDigits } from './findProductByCode'

const MAX_CODES = 500
const MAX_PRODUCTS = 100

/** Products whose codes begin with the prefix, shortest code first; none once the caller no longer wants the answer. */
export async function searchProductsByCodePrefix(
  prefix: string,
  isCancelled: () => boolean = () => false,
): Promise<FoundProduct[]> {
  let rows = await db.productcode.where('code').startsWith(prefix).limit(MAX_CODES).toArray()
  // The fallback compares whole codes, not beginnings: "000101" finds "101", but not "1015".
  if (rows.length === 0 && isDigits(prefix)) {
    rows = await db.productcode.where('normalizedcode').equals(dropLeadingZeros(prefix)).limit(MAX_CODES).toArray()
  }
  rows.sort((a, b) => a.code.length - b.code.length || a.code.localeCompare(b.code))

  const codes = new Map<string, string>()
  for (const { idproduct, code } of rows) {
    if (!codes.has(idproduct)) codes.set(idproduct, code)
    if (codes.size === MAX_PRODUCTS) break
  }
  if (isCancelled()) return []
  const products = await db.product.bulkGet([...codes.keys()])
  // `bulkGet` keeps the order of the keys and gives undefined for a missing product, which is
  // dropped here.
  return products.flatMap(product => (product ? [{ ...product, code: codes.get(product.idproduct) }] : []))
}
