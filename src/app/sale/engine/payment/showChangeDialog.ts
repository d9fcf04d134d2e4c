/*
 * Throws when called, before any thunk reaches the store.
 */
import type { AppThunk } from '@/core'

export function showChangeDialog(): AppThunk<Promise<void>> {
  throw new Error('showChangeDialog is not filled in yet')
}
