import type { AppThunk } from '@/core'

/** Adds the next child of the combo being entered. */
export function processComboQueue(): AppThunk<Promise<void>> {
  throw new Error('processComboQueue is not filled in yet')
}
