import type { AppThunk } from '@/core'
import { updateSaleReducer } from '../state/updateSaleReducer'

export function selectPreviousLine(): AppThunk<void> {
  return moveSelection(-1)
}

export function selectNextLine(): AppThunk<void> {
  return moveSelection(1)
}

/** No selection counts as the first line. */
function moveSelection(step: 1 | -1): AppThunk<void> {
  return (dispatch, getState) => {
    const { productList, selectedProductListIndex } = getState().SceneSale
    const last = productList.length - 1
    const next = Math.min(Math.max((selectedProductListIndex ?? 0) + step, 0), last)
    dispatch(updateSaleReducer({ selectedProductListIndex: last < 0 ? null : next }))
  }
}
