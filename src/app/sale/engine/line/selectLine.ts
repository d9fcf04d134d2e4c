/*
 * Moves the sale's selected line one step up or down, stopping at both ends instead of wrapping.
 */
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

export function selectPreviousLine(): AppThunk<void> {
  return moveSelection(-1)
}

export function selectNextLine(): AppThunk<void> {
  return moveSelection(1)
}

/** Without a selection it starts from the first line. */
function moveSelection(step: 1 | -1): AppThunk<void> {
  return (dispatch, getState) => {
    const { productList, selectedProductListIndex } = getState().SceneSale
    // With nothing selected and three lines, next gives 1; previous gives -1, which is raised to 0
    // below.
    const index = Math.min((selectedProductListIndex ?? 0) + step, productList.length - 1)
    dispatch(updateSaleReducer({ selectedProductListIndex: productList.length > 0 ? Math.max(index, 0) : null }))
  }
}
