import { db } from '@/helper/Database'
import type { FoundProduct } from '@/type/SceneSale'

export async function searchProductsByName(_text: string): Promise<FoundProduct[] | false> {
  return []
}
