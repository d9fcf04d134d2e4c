import { db } from '@/helper/Database/database'
import type { ProductCodeRecord, ProductRecord } from '@/type/database'

/** Codes that were read together with their product, for the line that is about to be made of it. */
const readAhead = new WeakMap<ProductRecord, ProductCodeRecord[]>()

/** Products and, in the same moment, their codes; the products that do not exist are left out. */
export async function readProductsWithCodes(ids: readonly string[]): Promise<ProductRecord[]> {
  if (ids.length === 0) return []
  const [products, codes] = await db.transaction('r', db.product, db.productcode, () =>
    Promise.all([db.product.bulkGet([...ids]), Promise.all(ids.map(readCodes))]),
  )
  return products.flatMap((product, index) => {
    if (!product) return []
    readAhead.set(product, codes[index] ?? [])
    return [product]
  })
}

export async function readProductCodes(product: ProductRecord): Promise<ProductCodeRecord[]> {
  return readAhead.get(product) ?? readCodes(product.idproduct)
}

const readCodes = (idproduct: string) => db.productcode.where('idproduct').equals(idproduct).toArray()

/** The code that was registered last. */
export function getNewestCode(codes: readonly ProductCodeRecord[]): ProductCodeRecord | undefined {
  return codes.reduce<ProductCodeRecord | undefined>(
    (newest, code) => (newest && getTime(newest) >= getTime(code) ? newest : code),
    undefined,
  )
}

const getTime = ({ created }: ProductCodeRecord) => (created ? new Date(created).getTime() : 0)
