import type { AppThunk } from '@/core/store'
import { removeVerantisBenefit } from '@/payment/club/promotionClubs'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Takes what the customer identifies himself with, a CPF/CNPJ or a voucher; true when the sale went on to payment. */
export function setVerantisIdentifier(text: string): AppThunk<Promise<boolean>> {
  return async dispatch => {
    dispatch(setInteractiveHuman(''))
    const verantisIdentifier = text.trim()
    if (!verantisIdentifier) {
      dispatch(updateSaleReducer({ interactiveError: 'Informe o CPF, CNPJ ou voucher da Verantis.' }))
      return false
    }
    dispatch(updateSaleReducer({ verantisIdentifier }))
    return (await dispatch(goToPayment())) !== false
  }
}

/** Goes on to payment without the club. */
export function skipVerantisIdentifier(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(removeVerantisBenefit())
    dispatch(updateSaleReducer({ verantisIdentifier: null }))
    await dispatch(goToPayment())
    dispatch(setInteractiveHuman(''))
  }
}
