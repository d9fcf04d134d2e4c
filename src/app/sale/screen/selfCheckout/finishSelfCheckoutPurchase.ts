/** From the cart to the payment: the guest's CPF, the last weighing of his bags, then what every sale is asked. */

import type { AppState, AppThunk } from '@/core/store'
import { updateValueGetterReducer, valueGetterHide, valueGetterShow } from '@/core/valueGetter/valueGetter'
import { isCustomerCpfCnpjRequired, requiresCustomerCpfForAlcoholic } from '@/payment/customer/customerRequirements'
import { confirmCustomerCpfCnpj, skipCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { isSecurityBalanceActive } from '@/sale/screen/selfCheckout/securityBalance/getTracker'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'

/**
 * Asks for the CPF if a setting or a requirement wants it and the sale has none yet, otherwise
 * goes straight on. After asking, the promise resolves without waiting for an answer; the prompt's
 * callbacks carry on to the payment.
 */
export function finishSelfCheckoutPurchase(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const state = getState()
    const isAsked = state.HelperSettings.general.autoAskCustumerCpfCnpj || isCustomerCpfCnpjRequired(state)
    if (isAsked && !state.SceneSale.customerCpfCnpj) dispatch(askSelfCheckoutCpf(true))
    else await dispatch(beginSelfCheckoutPayment())
  }
}

/**
 * With isFinishing false an accepted answer only closes the prompt; with true it also starts the
 * payment.
 */
export function askSelfCheckoutCpf(isFinishing = false): AppThunk {
  return (dispatch, getState) => {
    const goOn = () => {
      dispatch(valueGetterHide())
      if (isFinishing) void dispatch(beginSelfCheckoutPayment())
    }
    const skip = async () => {
      dispatch(valueGetterHide())
      await dispatch(skipCustomerCpfCnpj(''))
      // State is read anew, as skipping may have changed it. If a CPF is still required and
      // missing, the prompt stays closed and the payment doesn't start.
      if (!isCustomerCpfCnpjRequired(getState()) || getState().SceneSale.customerCpfCnpj) goOn()
    }
    dispatch(
      valueGetterShow({
        title: 'Informe seu CPF',
        mask: '999.999.999-99',
        extraText: explainCpf(getState()),
        extraTextColor: 'danger',
        onConfirm: cpf => dispatch(confirmCustomerCpfCnpj(cpf, goOn)),
        // With digits typed, a first cancel only empties the field; the next one, with nothing
        // typed, skips the question.
        onCancel: typed => (typed ? dispatch(updateValueGetterReducer({ value: '' })) : skip()),
      }),
    )
  }
}

function explainCpf(state: AppState): string | null {
  // The alcohol rule goes first, so its text wins when the general setting applies too.
  if (requiresCustomerCpfForAlcoholic(state)) return 'Produto alcoólico apenas para maiores de 18 anos'
  return state.HelperSettings.general.forceCustomerCpfCnpjOnSale ? 'CPF obrigatório para finalizar a compra' : null
}

export function beginSelfCheckoutPayment(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // A second touch, or an alarm of the scale, may have come first.
    if (getState().SceneSale.saleStatus !== is.STATUS_WAITING_PRODUCT) return
    if (!isSecurityBalanceActive(getState())) await dispatch(goToPayment())
    else await dispatch(updateSaleReducer({ saleStatus: is.STATUS_SECURITY_BALANCE_VERIFYING }))
  }
}

/** The bags are in order. A refusal on the way to the payment leaves the guest at his cart, not at the scale. */
export function proceedToSelfCheckoutPayment(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Only an exact false counts as a refusal; after any other result the status is left alone.
    if ((await dispatch(goToPayment())) !== false) return
    const { saleStatus } = getState().SceneSale
    // Another status that the sale has taken in the meantime is kept; only one that still belongs
    // to the scale goes back to the cart.
    if (saleStatus === is.STATUS_SECURITY_BALANCE_VERIFYING || saleStatus === is.STATUS_SECURITY_BALANCE_MISMATCH) {
      dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
    }
  }
}
