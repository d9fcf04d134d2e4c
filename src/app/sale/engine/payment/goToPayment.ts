import type { AppThunk } from '@/core'

/** Takes the sale from its items to the choice of payment; false when a check or a question stopped it. */
export function goToPayment(_callback?: () => unknown): AppThunk<Promise<false | undefined>> {
  throw new Error('goToPayment is not filled in yet')
}
