/*
 * Takes the CPF/CNPJ or voucher typed for the Verantis club, stores it on the sale and tries the
 * way to payment, or drops the club's benefit and goes on without it. Refusals are written to
 * `interactiveError` and answered with false.
 */
import type { AppThunk } from '@/core/store'
import { validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { removeVerantisBenefit } from '@/payment/club/verantis/removeVerantisBenefit'
import { parseVerantisIdentifier } from '@/payment/club/verantis/verantisRequest'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { withFirstNumber } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Takes what the customer identifies himself with, a CPF/CNPJ or a voucher; true when the sale went on to payment. */
export function setVerantisIdentifier(text: string): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const refuse = (interactiveError: string) => {
      dispatch(updateSaleReducer({ interactiveError }))
      return false
    }
    // Emptied before parsing, so a refused text does not stay in the line either.
    dispatch(setInteractiveHuman(''))
    const identifier = parseVerantisIdentifier(text)
    if (!identifier) return refuse('Informe o CPF, CNPJ ou voucher da Verantis.')
    // Null for a voucher, which thereby skips the CPF/CNPJ check and the step for the second club.
    const digits = identifier.type === 'cnpj_cpf' ? identifier.value : null
    if (digits && !validateCpf(digits) && !validateCnpj(digits)) {
      return refuse(`O ${digits.length === 11 ? 'CPF' : 'CNPJ'} informado não é válido`)
    }
    const { SceneSale, HelperSettings } = getState()
    dispatch(updateSaleReducer({ verantisIdentifier: text.trim() }))
    // One question serves both clubs.
    if (digits && HelperSettings.crescevendas?.active) {
      dispatch(updateSaleReducer({ ...withFirstNumber(SceneSale, digits), customerCpfCnpjPromotion: digits }))
    }
    // Only an explicit false from `goToPayment` counts as not going on; undefined counts as
    // success.
    return (await dispatch(goToPayment())) !== false
  }
}

/** Goes on to payment without the club. */
export function skipVerantisIdentifier(): AppThunk<Promise<void>> {
  // The benefit and the identifier must be gone before `goToPayment` runs, since it reads the sale
  // as it then stands.
  return async dispatch => {
    await dispatch(removeVerantisBenefit())
    dispatch(updateSaleReducer({ verantisIdentifier: null }))
    await dispatch(goToPayment())
    dispatch(setInteractiveHuman(''))
  }
}
