import type { AppThunk } from '@/core'

export interface PassResult {
  /** false when a sequential pass gave way to a sale or a critical write; the next one goes on from there. */
  completed: boolean
  /** How many steps failed. */
  failed: number
}

/** One synchronization pass: sends what the terminal produced, fetches what the store's back office owns. */
export function synchronizeAll(_full = false, _parallel = true): AppThunk<Promise<PassResult>> {
  throw new Error('synchronizeAll: not built yet')
}
