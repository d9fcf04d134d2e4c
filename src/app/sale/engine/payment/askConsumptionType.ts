/*
 * Queues a dialog with two answers and a way back. An answer is written into the sale's note and
 * leads on to the payment; going back returns the sale to the items. The thunk itself ends once
 * the dialog is queued, without waiting for the answer.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setConsumptionTypeInNote } from '@/sale/engine/state/setConsumptionTypeInNote'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  CONSUMPTIONTYPE_ON_SITE,
  CONSUMPTIONTYPE_TAKE_AWAY,
  type ConsumptionType,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { goToPayment } from './goToPayment'

/** Asks where the food is eaten, writes it on top of the sale's note and goes on to the payment. */
export function askConsumptionType(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // The outer call fixes the type while the buttons are built; the inner one runs on the click
    // and so reads the note as it is then.
    const choose = (type: ConsumptionType) => () => {
      const saleNote = setConsumptionTypeInNote(type, getState().SceneSale.saleNote)
      dispatch(updateSaleReducer({ saleNote }))
      return dispatch(goToPayment())
    }
    // Clears the asked mark along with the status, so the question does not count as answered.
    const goBack = () =>
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, consumptionTypeAsked: false }))
    dispatch(
      dialogShow({
        title: 'Onde será o consumo?',
        belongsToSale: true,
        buttons: [
          { text: 'Consumo no local', color: 'success', icon: 'utensils', onClick: choose(CONSUMPTIONTYPE_ON_SITE) },
          {
            text: 'Para viagem',
            color: 'success',
            icon: 'shopping-bag',
            onClick: choose(CONSUMPTIONTYPE_TAKE_AWAY),
          },
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: goBack },
        ],
      }),
    )
  }
}
