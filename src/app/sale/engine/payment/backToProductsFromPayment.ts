import type { AppThunk } from '@/core'

/** Back to the items, at their prices before the payment phase. */
export function backToProductsFromPayment(): AppThunk<Promise<void>> {
  throw new Error('backToProductsFromPayment is not filled in yet')
}
