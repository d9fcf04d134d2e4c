import type { AppThunk } from '@/core'

/** Asks whether to fetch only the changes or everything. */
export function confirmSynchronizeAll(): AppThunk {
  throw new Error('confirmSynchronizeAll: not built yet')
}

/** A pass of the changes behind the loading veil, for at most a minute. */
export function synchronizeFromShortcut(): AppThunk<Promise<void>> {
  throw new Error('synchronizeFromShortcut: not built yet')
}
