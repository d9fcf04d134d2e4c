import type { AppThunk } from '@/core'

/** Back to the choice of a method, without what the last one brought. */
export function backToPaymentMethods(): AppThunk<Promise<void>> {
  throw new Error('backToPaymentMethods is not filled in yet')
}
