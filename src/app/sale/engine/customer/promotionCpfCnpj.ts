/*
 * Handles the promotion club's request for a CPF/CNPJ and the commands that reopen identification
 * from the payment screen. A valid number is stored for the club first; if the document has no
 * customer yet, a second question offers it there, and accepting hands it to
 * confirmCustomerCpfCnpj. Reopening goes back to the products and removes the Verantis benefit
 * before a question appears, and is refused while payments are entered.
 */
import type { AppThunk } from '@/core/store'
import { validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { isFidelityOrVipActive } from '@/helper/Function/settings/loyaltySettings'
import { removeVerantisBenefit } from '@/payment/club/verantis/removeVerantisBenefit'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { isPromotionClubActive } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  OPERATION_SALE,
  STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT,
  STATUS_WAITING_FIDELITY_CPFCNPJ,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { confirmCustomerCpfCnpj, describeInvalidCpfCnpj } from './customerCpfCnpj'

/** Takes the customer's number for the promotion club, and asks whether the document gets it too. */
export function confirmPromotionCpfCnpj(text: string, done: () => void = () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(setInteractiveHuman(''))
    // Checked whatever validadeCustomerCpfCnpj says, unlike the customer's own question.
    if (!validateCpf(text) && !validateCnpj(text)) {
      dispatch(updateSaleReducer({ interactiveError: describeInvalidCpfCnpj(text) }))
      return
    }
    dispatch(updateSaleReducer({ customerCpfCnpjPromotion: text }))
    done()
    // The document already has a number, so there is nothing to offer and the sale goes straight
    // to payment.
    if (getState().SceneSale.customerCpfCnpj) {
      await dispatch(goToPayment())
      return
    }
    // The nextSaleStatus set here is what getStatusToContinue picks up on acceptance, which leads
    // the sale on to payment.
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT,
        nextSaleStatus: STATUS_WAITING_PAYMENT_METHOD,
      }),
    )
  }
}

export function skipPromotionCpfCnpj(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(goToPayment())
    dispatch(setInteractiveHuman(''))
  }
}

/**
 * Runs the whole customer path, including the document model question and the price list, not just
 * a copy of the number.
 */
export function acceptPromotionCpfCnpjOnDocument(): AppThunk<Promise<void>> {
  return (dispatch, getState) => dispatch(confirmCustomerCpfCnpj(getState().SceneSale.customerCpfCnpjPromotion ?? ''))
}

export function declinePromotionCpfCnpjOnDocument(): AppThunk<Promise<void>> {
  return async dispatch => {
    // The planned status served the acceptance; it is cleared so that it can't steer a later
    // question.
    dispatch(updateSaleReducer({ nextSaleStatus: null }))
    await dispatch(goToPayment())
  }
}

/** Asks the promotion club's question again, from the payment screen. */
export function reidentifyPromotionCustomer(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const isChoosing = sale.saleStatus === STATUS_WAITING_PAYMENT_METHOD && sale.operation === OPERATION_SALE
    if (!isChoosing || !isPromotionClubActive(settings)) return
    if (sale.paymentList.length > 0) {
      const interactiveError = 'Cancele os pagamentos lançados para identificar o cliente no clube de promoções.'
      dispatch(updateSaleReducer({ interactiveError }))
      return
    }
    await dispatch(backToProductsFromPayment())
    await dispatch(removeVerantisBenefit())
    // Clearing the mark before goToPayment lets the club's question come up again on the way.
    dispatch(updateSaleReducer({ customerCpfCnpjPromotionAsked: false }))
    await dispatch(goToPayment())
  })
}

/** Asks for the customer of the fidelity club and of VIP prices. */
export function identifyFidelityCustomer(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    if (!isFidelityOrVipActive(settings) || sale.operation !== OPERATION_SALE) return
    if (sale.saleStatus === STATUS_WAITING_PRODUCT) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_FIDELITY_CPFCNPJ }))
    }
    // The snapshot from the start is tested: a sale just moved on from the products still reads
    // STATUS_WAITING_PRODUCT here, so it ends at this line.
    if (sale.saleStatus !== STATUS_WAITING_PAYMENT_METHOD) return
    if (sale.paymentList.length > 0) {
      const interactiveError = 'Cancele os pagamentos lançados para identificar o cliente (fidelidade ou VIP).'
      dispatch(updateSaleReducer({ interactiveError }))
      return
    }
    await dispatch(backToProductsFromPayment())
    await dispatch(removeVerantisBenefit())
    // Coming from payment, the question also records the way back there; from the products it is
    // opened without a nextSaleStatus.
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_FIDELITY_CPFCNPJ,
        nextSaleStatus: STATUS_WAITING_PAYMENT_METHOD,
      }),
    )
  })
}
