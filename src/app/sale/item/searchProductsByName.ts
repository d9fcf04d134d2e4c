import type { ProductRecord } from '@/type/database'

/** A product of a search result with the code that stands for it. */
export type FoundProduct = ProductRecord & { code?: string }

/** Active products whose names hold all the words; false when a newer search has begun. */
export async function searchProductsByName(_text: string): Promise<FoundProduct[] | false> {
  throw new Error('searchProductsByName is not filled in yet')
}
