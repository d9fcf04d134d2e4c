import type { AppThunk } from '@/core'

/** Stops a sale above the limit; true when it did. */
export function checkSaleTotalLimit(): AppThunk<boolean> {
  throw new Error('checkSaleTotalLimit is not filled in yet')
}
