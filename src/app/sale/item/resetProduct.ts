import type { AppThunk } from '@/core'

/** Ends an entry, accepted or refused, so that nothing of it reaches the next one. */
export function resetProduct(): AppThunk<void> {
  throw new Error('resetProduct is not filled in yet')
}
