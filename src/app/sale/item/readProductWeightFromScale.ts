import type { AppThunk } from '@/core'

/** Takes the quantity of the product being entered from the scale. */
export function readProductWeightFromScale(): AppThunk<Promise<void>> {
  throw new Error('readProductWeightFromScale is not filled in yet')
}
