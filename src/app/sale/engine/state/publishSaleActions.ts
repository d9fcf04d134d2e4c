import type { AppDispatch } from '@/core/store'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import type { FinalizeOptions } from '@/payment/finalize/postSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { type ResetSaleOptions, resetSaleState } from './resetSaleState'

/** Makes the sale's actions global, for support's commands and other code outside the store. */
export function publishSaleActions(dispatch: AppDispatch): void {
  Object.assign(globalThis, {
    updateSaleReducer,
    finalizeSale: (options?: FinalizeOptions) => dispatch(finalizeSale(options)),
    resetSaleState: (options?: ResetSaleOptions) => dispatch(resetSaleState(options)),
  })
}
