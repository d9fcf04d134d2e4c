import type { AppThunk } from '@/core/store'
import { groupComboRows, isComboParentShown } from '@/payment/pricing/comboLines'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'

/**
 * The line that a key means: the chosen one, else the newest that still counts. Whatever is done with a line ends its
 * choice; what is given up leaves it.
 */
export function findChosenLine({ productList, selectedProductListIndex }: SceneSaleState): number {
  return selectedProductListIndex ?? productList.findLastIndex(line => !line.cancelled)
}

export function selectPreviousLine(): AppThunk<void> {
  return moveSelection(-1)
}

export function selectNextLine(): AppThunk<void> {
  return moveSelection(1)
}

/** One row up or down: a combo that is shown as one is one step. */
function moveSelection(step: 1 | -1): AppThunk<void> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { productList } = SceneSale
    const rows = groupComboRows(productList, isComboParentShown(HelperSettings.general)).map(row =>
      row.type === 'single' ? [row.index] : row.items.map(({ index }) => index),
    )
    const selected = Math.min(findChosenLine(SceneSale), productList.length - 1)
    const next = rows.findIndex(indexes => indexes.includes(selected)) + step
    const [first = null] = rows[Math.min(Math.max(next, 0), rows.length - 1)] ?? []
    dispatch(updateSaleReducer({ selectedProductListIndex: first }))
  }
}
