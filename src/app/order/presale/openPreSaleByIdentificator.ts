/*
 * Opens a presale by its number, typed into a numeric prompt or given by the caller. The number
 * goes into the sale state first, because insertPreSale takes no argument here.
 */
import type { AppThunk } from '@/core/store'
import { valueGetterHide, valueGetterShow } from '@/core/valueGetter/valueGetter'
import { withArticle } from '@/helper/Function/text'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { insertPreSale } from './insertPreSale'

export function askPreSaleIdentificator(): AppThunk {
  return (dispatch, getState) => {
    const title = `Informe ${withArticle(getState().HelperSettings.presale.term)}`
    const onConfirm = (number: number) => {
      dispatch(valueGetterHide())
      // Entering 0 only closes the prompt.
      if (number) dispatch(openPreSaleByIdentificator(String(number)))
    }
    dispatch(valueGetterShow({ title, decimal: 0, onConfirm, onCancel: () => dispatch(valueGetterHide()) }))
  }
}

/** Opens the presale with this number, a new one when there is none. */
export function openPreSaleByIdentificator(identificator?: string): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    // The search text is used only when no number was passed.
    dispatch(updateSaleReducer({ preSaleIdentificator: identificator ?? getState().SceneSale.preSaleSearch }))
    return dispatch(insertPreSale())
  }
}
