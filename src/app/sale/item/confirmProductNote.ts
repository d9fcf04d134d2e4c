/*
 * Puts a note in one of two places, chosen by lastSaleStatus. Outside the note selection the note
 * goes into the sale state and confirmProduct carries the entry on; within it, the note is written
 * straight onto the chosen line of productList, unless that line is refused as a service order's
 * or is a pizza.
 */
import type { AppThunk } from '@/core/store'
import { isPizzaItem, PIZZA_EDIT_REFUSED_MESSAGE } from '@/order/rules/isPizzaItem'
import { refuseServiceOrderItemChange } from '@/order/rules/serviceOrderLines'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT, STATUS_WAITING_PRODUCT_NOTE_SELECTION } from '@/type/sale'
import { confirmProduct } from './confirmProduct'

/** Takes the note of the product being entered, or of the line that was chosen for a note. */
export function confirmProductNote(note: string | null = null): AppThunk<Promise<void>> {
  const answer: AppThunk<Promise<void>> = async (dispatch, getState) => {
    // These copies are taken before the reset below clears the index and the note in the state;
    // the chosen line is changed with them afterwards.
    const { lastSaleStatus, productNote, productList, selectedProductListIndex: index } = getState().SceneSale
    if (lastSaleStatus !== STATUS_WAITING_PRODUCT_NOTE_SELECTION) {
      // An empty string passed in still wins over the typed note, as ?? passes over null and
      // undefined only.
      dispatch(updateSaleReducer({ productNote: note ?? productNote ?? '' }))
      await dispatch(confirmProduct())
      return
    }
    // The next product must not inherit the note that was edited here.
    dispatch(
      updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, selectedProductListIndex: null, productNote: null }),
    )
    const line = index === null ? undefined : productList[index]
    if (!line || index === null || dispatch(refuseServiceOrderItemChange(line))) return
    if (isPizzaItem(line)) {
      dispatch(updateSaleReducer({ interactiveError: PIZZA_EDIT_REFUSED_MESSAGE }))
      return
    }
    dispatch(updateSaleReducer({ productList: productList.with(index, { ...line, note: note ?? productNote }) }))
  }
  return runSaleCommand(answer, { joinAs: 'confirmProductNote' })
}
