/*
 * Leaves the open presale in one of three ways. An empty product list only resets the sale state,
 * a list that still needs a priority turns the sale to the priority question, and otherwise the
 * presale is saved and reset. The question is put through the state alone, with 'save' noted as
 * the action to resume.
 */
import type { AppThunk } from '@/core/store'
import { savePreSaleAndReset } from '@/sale/engine/document/savePreSaleAndReset'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { hasProductionPlaceItems } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRIORITY_TYPE } from '@/type/sale'

/** Closes the open presale; the kitchen may first want to know how urgent it is. */
export function savePreSaleOrAskPriority(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    if (SceneSale.productList.length === 0) {
      await dispatch(resetSaleState())
      return
    }
    // The product lookup stands last, so it is awaited only when the setting is on and the
    // question is still open.
    const asksPriority =
      HelperSettings.presale.askPriorityType &&
      !SceneSale.priorityTypeAsked &&
      (await hasProductionPlaceItems(SceneSale.productList))
    if (!asksPriority) {
      await dispatch(savePreSaleAndReset())
      return
    }
    // The flag is set together with the status: a later call for the same sale finds it and saves
    // without asking again.
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRIORITY_TYPE,
        priorityTypeAsked: true,
        priorityTypeResumeAction: 'save',
      }),
    )
  }
}
