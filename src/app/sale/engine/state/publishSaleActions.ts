import type { AppDispatch } from '@/core'
import { type ResetSaleOptions, resetSaleState } from './resetSaleState'
import { updateSaleReducer } from './updateSaleReducer'

declare global {
  /** For code outside the store, such as a command of the store's support. */
  var updateSaleReducer: typeof import('./updateSaleReducer').updateSaleReducer | undefined
  var resetSaleState: ((options?: ResetSaleOptions) => Promise<void>) | undefined
}

export function publishSaleActions(dispatch: AppDispatch): void {
  globalThis.updateSaleReducer = updateSaleReducer
  globalThis.resetSaleState = options => dispatch(resetSaleState(options))
}
