import type { FoundProduct } from './searchProductsByName'

/** Products whose codes begin with the prefix; an empty list once the caller no longer wants the answer. */
export async function searchProductsByCodePrefix(_prefix: string, _isCancelled = () => false): Promise<FoundProduct[]> {
  throw new Error('searchProductsByCodePrefix is not filled in yet')
}
