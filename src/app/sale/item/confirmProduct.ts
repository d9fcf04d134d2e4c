import type { AppThunk } from '@/core'

/** Completes the product being entered: asks what is still missing, one thing at a time, then adds it to the sale. */
export function confirmProduct(_askQuantity = false): AppThunk<Promise<void>> {
  throw new Error('confirmProduct is not filled in yet')
}
