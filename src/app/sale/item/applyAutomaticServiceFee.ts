import type { AppThunk } from '@/core'

/** Adds the 10 % service fee once, unless it was waived. */
export function applyAutomaticServiceFee(): AppThunk<Promise<void>> {
  throw new Error('applyAutomaticServiceFee is not filled in yet')
}
