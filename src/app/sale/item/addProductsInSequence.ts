import type { AppThunk } from '@/core'
import type { SaleEntry } from '@/type/SaleProduct'
import type { AddProductOutcome } from './addProduct'

/** Adds entries one after the other; the first refusal ends it, and `done` is then not called. */
export function addProductsInSequence(
  _entries: readonly SaleEntry[],
  _done?: () => void,
): AppThunk<Promise<AddProductOutcome[]>> {
  throw new Error('addProductsInSequence is not filled in yet')
}
