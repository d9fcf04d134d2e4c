import type { ProductRecord } from '@/type/database'
import { unbuilt } from '../unbuilt'

export interface OrderItem {
  idproduct?: string | null
  idproductcode?: string | null
  product_name?: string | null
}

/** The local product of an order's item: by id, else by code, else by name; false when there is none. */
export async function findItemProduct(_item: OrderItem): Promise<ProductRecord | false> {
  return unbuilt('findItemProduct')
}

/** Writes the words of the products' names, by which the search by name finds them; `replace` takes the old ones out. */
export async function indexProductNames(
  _products: readonly Pick<ProductRecord, 'idproduct' | 'name'>[],
  _replace = true,
): Promise<void> {
  unbuilt('indexProductNames')
}
