import type { AppThunk } from '@/core'

/** Lists the payment methods that this terminal may offer for this operation. */
export function loadPaymentMethodList(): AppThunk<Promise<void>> {
  throw new Error('loadPaymentMethodList is not filled in yet')
}
