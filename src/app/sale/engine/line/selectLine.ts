import type { AppThunk } from '@/core/store'
import { groupComboRows, isComboParentShown } from '@/payment/pricing/comboLines'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SaleChange } from '@/type/SceneSale'

/** Where products are entered the newest line is chosen, also behind a discount: the same keys lead to the same line again. */
export function selectNewestLine({ length }: readonly SaleProduct[]): SaleChange {
  return { selectedProductListIndex: length > 0 ? length - 1 : null, selectedProductInternalUuid: null }
}

export function selectPreviousLine(): AppThunk<void> {
  return moveSelection(-1)
}

export function selectNextLine(): AppThunk<void> {
  return moveSelection(1)
}

/** One row up or down: a combo that is shown as one is one step. No selection counts as the first line. */
function moveSelection(step: 1 | -1): AppThunk<void> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { productList, selectedProductListIndex } = SceneSale
    const rows = groupComboRows(productList, isComboParentShown(HelperSettings.general)).map(row =>
      row.type === 'single' ? [row.index] : row.items.map(({ index }) => index),
    )
    const selected = Math.min(selectedProductListIndex ?? 0, productList.length - 1)
    const next = rows.findIndex(indexes => indexes.includes(selected)) + step
    const [first = null] = rows[Math.min(Math.max(next, 0), rows.length - 1)] ?? []
    dispatch(updateSaleReducer({ selectedProductListIndex: first }))
  }
}
