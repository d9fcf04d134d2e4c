import type { AppThunk } from '@/core'

/** Opens the value entry that the present status waits for, or closes it. */
export function showStatusPrompt(): AppThunk<Promise<void>> {
  throw new Error('showStatusPrompt is not built yet')
}

/** Opens the question of a confirming status. */
export function showStatusConfirmation(): AppThunk<Promise<void>> {
  throw new Error('showStatusConfirmation is not built yet')
}
