/*
 * Queues a dialog about the order's priority and resumes one of two paths after the answer. The
 * path is held in the sale's `priorityTypeResumeAction`: 'save' leads to the presale, anything
 * else to the payment. Both an answer and the way back clear it, so it does not steer a later
 * question.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { savePreSaleAndReset } from '@/sale/engine/document/savePreSaleAndReset'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { goToPayment } from './goToPayment'

/** Asks whether the order goes first, then does what the question interrupted: save the presale or pay. */
export function askPriorityType(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const choose = (salePriority: boolean) => () => {
      // Has to be read before the update below, which sets the action to null; read afterwards, a
      // save would turn into a payment.
      const isSaving = getState().SceneSale.priorityTypeResumeAction === 'save'
      dispatch(updateSaleReducer({ salePriority, priorityTypeResumeAction: null }))
      return isSaving ? dispatch(savePreSaleAndReset()) : dispatch(goToPayment())
    }
    // Leaves `salePriority` as it was and drops the interrupted action.
    const goBack = () =>
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_PRODUCT,
          priorityTypeAsked: false,
          priorityTypeResumeAction: null,
        }),
      )
    dispatch(
      dialogShow({
        title: 'Qual o tipo de atendimento?',
        belongsToSale: true,
        buttons: [
          { text: 'Normal', color: 'success', icon: 'user', onClick: choose(false) },
          { text: 'Prioritário', color: 'warning', icon: 'star', onClick: choose(true) },
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: goBack },
        ],
      }),
    )
  }
}
