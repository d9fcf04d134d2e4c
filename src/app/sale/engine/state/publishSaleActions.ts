import type { AppDispatch } from '@/core'
import { type ResetSaleOptions, resetSaleState } from './resetSaleState'
import { updateSaleReducer } from './updateSaleReducer'

/** Makes the sale's two actions global, for support's commands and other code outside the store. */
export function publishSaleActions(dispatch: AppDispatch): void {
  Object.assign(globalThis, {
    updateSaleReducer,
    resetSaleState: (options?: ResetSaleOptions) => dispatch(resetSaleState(options)),
  })
}
