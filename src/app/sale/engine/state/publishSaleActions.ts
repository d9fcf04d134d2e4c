import type { AppDispatch } from '@/core'
import { type FinalizeOptions, finalizeSale } from '@/payment'
import { type ResetSaleOptions, resetSaleState } from './resetSaleState'
import { updateSaleReducer } from './updateSaleReducer'

/** Makes the sale's actions global, for support's commands and other code outside the store. */
export function publishSaleActions(dispatch: AppDispatch): void {
  Object.assign(globalThis, {
    updateSaleReducer,
    finalizeSale: (options?: FinalizeOptions) => dispatch(finalizeSale(options)),
    resetSaleState: (options?: ResetSaleOptions) => dispatch(resetSaleState(options)),
  })
}
