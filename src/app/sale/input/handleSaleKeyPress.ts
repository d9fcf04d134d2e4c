import type { AppThunk } from '@/core'
import type { KeyActionRequest } from './keyPress'

/** Does what a key, or the action of a button, does in the present status; true when something else owns the keyboard. */
export function handleSaleKeyPress(_input: KeyboardEvent | KeyActionRequest): AppThunk<Promise<boolean>> {
  throw new Error('handleSaleKeyPress is not built yet')
}

/** Opens the question whether a stored sale, or the open presale, is to be cancelled. */
export function startPreviousSaleCancellation(): AppThunk<Promise<void>> {
  throw new Error('startPreviousSaleCancellation is not built yet')
}
