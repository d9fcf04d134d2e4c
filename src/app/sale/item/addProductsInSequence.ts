import type { AppThunk } from '@/core/store'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { SaleEntry } from '@/type/SaleProduct'
import { type AddProductOutcome, addProduct } from './addProduct'
import { verifyRequestsOnFirstProduct } from './verifyRequestsOnFirstProduct'

/** Adds entries one after the other. The first refusal ends it: the rest stays out, and `done` is not called. */
export function addProductsInSequence(
  entries: readonly SaleEntry[],
  done?: () => unknown,
): AppThunk<Promise<AddProductOutcome[] | undefined>> {
  return runSaleCommand(async (dispatch, getState) => {
    const isFirstEntry = getState().SceneSale.productList.length === 0
    const outcomes: AddProductOutcome[] = []
    for (const entry of entries) {
      const outcome = await dispatch(addProduct(entry, false))
      outcomes.push(outcome)
      if (!outcome.added) break
    }
    if (outcomes[0]?.added) await dispatch(verifyRequestsOnFirstProduct(isFirstEntry))
    if (outcomes.every(({ added }) => added)) done?.()
    return outcomes
  })
}
