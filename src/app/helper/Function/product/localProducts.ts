import { db } from '@/helper/Database/database'
import type { ProductRecord } from '@/type/database'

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
