import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { escapeHtml } from '@/helper/Function/text'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { withCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_BUDGET,
  STATUS_CREATING_CUSTOMER,
  STATUS_REVIEWING_CUSTOMER,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
// biome-ignore lint/suspicious/noImportCycles: the way to payment opens the registration, which leads back to it
import { leaveCustomerRegistration, takeCouponInstead } from './leaveCustomerRegistration'

export type RegistrationReason = NonNullable<SceneSaleState['createCustomerModalReason']>

/** Opens the customer's record to be confirmed, or the form for a new one; `reason` decides where the sale goes then. */
export function openCustomerRegistration(
  cpfCnpj: string,
  reason: RegistrationReason = 'product',
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      const [customer] = await dispatch(underVeil('Por favor, aguarde...', () => searchCustomers({ cpfcnpj: cpfCnpj })))
      dispatch(
        updateSaleReducer({
          createCustomerModalReason: reason,
          saleStatus: customer?.idcustomer ? STATUS_REVIEWING_CUSTOMER : STATUS_CREATING_CUSTOMER,
          ...withCustomer(getState().SceneSale, customer?.idcustomer ? customer : { cpfcnpj: cpfCnpj }),
        }),
      )
    } catch (error) {
      const isOffline = ['network_error', 'terminal_timeout'].includes(classifyRequestError(error))
      if (isOffline && getState().SceneSale.operation === OPERATION_BUDGET) dispatch(goOnWithoutRegistration(reason))
      else await dispatch(goOnAfterFailure(error, reason))
    }
  }
}

const isOnWayToPayment = (reason: RegistrationReason) => reason === 'saleTotal' || reason === 'payment'

/** A budget binds nobody: it does without the customer's record. */
function goOnWithoutRegistration(reason: RegistrationReason): AppThunk<void> {
  return dispatch => {
    dispatch(
      updateSaleReducer({
        saleStatus: isOnWayToPayment(reason) ? STATUS_WAITING_PAYMENT_METHOD : STATUS_WAITING_PRODUCT,
      }),
    )
    dispatch(
      dialogShow({
        title: 'Sem internet',
        text: 'Não foi possível consultar o cadastro do cliente.<br>O orçamento segue normalmente, sem os dados do cadastro.',
      }),
    )
  }
}

/** The goods are on the counter: the sale stays, and goes where a cancelled registration leads. */
function goOnAfterFailure(error: unknown, createCustomerModalReason: RegistrationReason): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ createCustomerModalReason }))
    // Whoever waits to pay is not kept waiting for the line.
    if (createCustomerModalReason === 'saleTotal') dispatch(takeCouponInstead())
    const text = `Não foi possível consultar o cadastro do cliente.<br>${escapeHtml(describePortalFailure(error))}`
    // The way to the payment goes on behind it: what was typed ahead would pay once the message is gone.
    dispatch(dialogShow({ title: 'Houve uma falha', text, interrupts: isOnWayToPayment(createCustomerModalReason) }))
    await dispatch(leaveCustomerRegistration())
  }
}
