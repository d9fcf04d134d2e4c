import type { AppThunk } from '@/core'
import type { ProductRecord } from '@/type/database'

/** Decides whether the product may be sold here and now, fixes its price and goes on to `confirmProduct`. */
export function selectProduct(
  _product: ProductRecord | null,
  _code: string | null = null,
  _askQuantity = false,
  _scanGeneration: number | null = null,
  _permissionGranted = false,
): AppThunk<Promise<void>> {
  throw new Error('selectProduct is not filled in yet')
}
