import type { AppThunk } from '@/core/store'
import { resetProduct } from './resetProduct'
import { tellError } from './tellError'

/** Ends the entry and tells the operator why. The text is markup. `name` is the refused product's. */
export function refuseEntry(message: string, name?: string): AppThunk<void> {
  return (dispatch, getState) => {
    const product = name ?? getState().SceneSale.product?.name
    dispatch(resetProduct())
    dispatch(tellError(message, product))
  }
}
