import { db } from '@/helper/Database/database'
import { removeAccents } from '@/helper/Function/text'
import type { ProductNameRecord, ProductRecord } from '@/type/database'

export interface OrderItem {
  idproduct?: string | null
  idproductcode?: string | null
  product_name?: string | null
}

/** The local product of an order's item: by id, else by code, else by name; false when there is none. */
export async function findItemProduct(item: OrderItem): Promise<ProductRecord | false> {
  const { idproduct, idproductcode: code, product_name: name } = item
  const byId = idproduct ? await db.product.get(idproduct) : undefined
  if (byId) return byId
  const productCode = code ? await db.productcode.where({ code }).first() : undefined
  const byCode = productCode && (await db.product.get(productCode.idproduct))
  if (byCode) return byCode
  // Reads all products: names have no index, and this last resort is rare.
  return (name && (await db.product.filter(product => product.name === name).first())) || false
}

const BATCH_SIZE = 200

type NamedProduct = Pick<ProductRecord, 'idproduct' | 'name'>

/** One row for each word of the name, by which the search by name finds the product. The Portal may send no name. */
export function listNameParts({ idproduct, name }: NamedProduct): ProductNameRecord[] {
  const words = removeAccents(String(name ?? ''))
    .toUpperCase()
    .split(' ')
    .filter(Boolean)
  return words.map(partname => ({ idproduct, partname, name }))
}

/** Writes the word index of the products' names; `replace` takes their old words out. */
export async function indexProductNames(products: readonly NamedProduct[], replace = true): Promise<void> {
  for (let start = 0; start < products.length; start += BATCH_SIZE) {
    const batch = products.slice(start, start + BATCH_SIZE)
    // Runs inside the caller's transaction when there is one: no search ever finds half an index.
    await db.transaction('rw', db.productname, async () => {
      if (replace) {
        const ids = batch.map(({ idproduct }) => idproduct)
        await db.productname.where('idproduct').anyOf(ids).delete()
      }
      await db.productname.bulkPut(batch.flatMap(listNameParts))
    })
  }
}
