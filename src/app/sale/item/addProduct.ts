import type { AppThunk } from '@/core/store'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { SaleEntry } from '@/type/SaleProduct'
import { type AddProductOutcome, insertLine } from './insertLine'
import { verifyRequestsOnFirstProduct } from './verifyRequestsOnFirstProduct'

/** Checks an entry and adds it to the sale, then asks what a sale asks after its first item. */
export function addProduct(
  entry: SaleEntry,
  onAdded?: () => unknown,
  playInsertedSound = true,
): AppThunk<Promise<AddProductOutcome | undefined>> {
  return runSaleCommand(async (dispatch, getState) => {
    const isFirstEntry = getState().SceneSale.productList.length === 0
    const outcome = await dispatch(insertLine(entry, playInsertedSound))
    if (!outcome.added) return outcome
    onAdded?.()
    await dispatch(verifyRequestsOnFirstProduct(isFirstEntry))
    return outcome
  })
}

/** Adds entries one after the other. The first refusal ends it: the rest stays out, and `done` is not called. */
export function addProductsInSequence(
  entries: readonly SaleEntry[],
  done?: () => unknown,
): AppThunk<Promise<AddProductOutcome[] | undefined>> {
  return runSaleCommand(async (dispatch, getState) => {
    const isFirstEntry = getState().SceneSale.productList.length === 0
    const outcomes: AddProductOutcome[] = []
    for (const entry of entries) {
      const outcome = await dispatch(insertLine(entry, false))
      outcomes.push(outcome)
      if (!outcome.added) break
    }
    if (outcomes[0]?.added) await dispatch(verifyRequestsOnFirstProduct(isFirstEntry))
    if (outcomes.every(({ added }) => added)) done?.()
    return outcomes
  })
}
