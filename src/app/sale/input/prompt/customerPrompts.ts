/*
 * Turns a sale status that asks about the customer, the payer, the covenant PIN or the seller into
 * the request for its value entry. A builder picks title and mask from the settings and the sale,
 * and its callbacks dispatch the thunks that take the answer or leave the question. The CPF/CNPJ
 * questions share `askCpfCnpj`, which hands `close` to the confirming thunk, so that the thunk
 * decides when the entry goes. Two builders already dispatch a PinPad request while they build, so
 * they are to be called for opening an entry, not for looking at its texts.
 */
import type { AppState, AppThunk } from '@/core/store'
import { updateValueGetterReducer, type ValueGetterRequest } from '@/core/valueGetter/valueGetter'
import { asksSellerLogin } from '@/order/rules/asksSellerLogin'
import { closeCustomerBillPayment, confirmBillPaymentCpfCnpj } from '@/payment/bills/customerBills'
import { isVerantisEnabled } from '@/payment/club/verantis/isVerantisEnabled'
import { confirmFidelityCpfCnpj, skipFidelityCpfCnpj } from '@/payment/customer/fidelityCpfCnpj'
import { setVerantisIdentifier, skipVerantisIdentifier } from '@/payment/customer/verantisIdentifier'
import { confirmCovenantCpfCnpj, confirmCovenantPin } from '@/payment/entry/covenantPayment'
import { confirmCashbackCpfCnpj, confirmPaymentCustomerCpfCnpj } from '@/payment/entry/identifiedPayers'
import { confirmCustomerCpfCnpj, skipCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import {
  cancelCovenantPinOnPinPad,
  requestCovenantPinOnPinPad,
  requestCpfCnpjOnPinPad,
} from '@/sale/engine/customer/pinPadEntry'
import { confirmPromotionCpfCnpj, skipPromotionCpfCnpj } from '@/sale/engine/customer/promotionCpfCnpj'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { selectSellerByCode, skipSeller } from '@/sale/engine/seller'
import { CLUB_IDENTIFIER_LENGTH } from '@/sale/input/entryLengths'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { CODE_MASK, type PromptTools, type StatusPrompts } from './promptTools'

/**
 * Eleven places for a CPF, fourteen for a CNPJ. The first twelve of a CNPJ are `A`, because they
 * may hold letters; its two check digits stay numeric.
 */
const CPFCNPJ_MASKS = ['999.999.999-99', 'AA.AAA.AAA/AAAA-99']

export const CUSTOMER_PROMPTS = {
  [is.STATUS_WAITING_COVENANT_CPFCNPJ]: prompt => askPayer(prompt, confirmCovenantCpfCnpj),
  [is.STATUS_WAITING_CASHBACK_CPFCNPJ]: prompt => askPayer(prompt, confirmCashbackCpfCnpj),
  [is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ]: prompt => askPayer(prompt, confirmPaymentCustomerCpfCnpj),
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT]: prompt =>
    askCpfCnpj(prompt, 'CPF ou CNPJ do cliente', confirmBillPaymentCpfCnpj, closeCustomerBillPayment),
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ]: prompt => {
    const { dispatch } = prompt
    // Null means that the PinPad takes no part: the title then drops its hint, and the keyboard
    // entry opens all the same.
    const isOnPinPad = dispatch(requestCpfCnpjOnPinPad()) !== null
    return askCpfCnpj(
      prompt,
      `CPF ou CNPJ do cliente${isOnPinPad ? ' (cliente pode digitar no PinPad)' : ''}`,
      confirmCustomerCpfCnpj,
      () => skipCustomerCpfCnpj(''),
    )
  },
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION]: prompt => {
    const { settings, dispatch, close, clearOrLeave } = prompt
    if (isVerantisEnabled(settings)) {
      return {
        title: 'CPF/CNPJ ou voucher para promoção',
        freeText: true,
        freeTextMaxLength: CLUB_IDENTIFIER_LENGTH,
        // Closes only on a truthy result, so a refused identifier leaves the entry open for
        // another try.
        onConfirm: async text => {
          if (await dispatch(setVerantisIdentifier(text))) close()
        },
        onCancel: clearOrLeave(skipVerantisIdentifier),
      }
    }
    return askCpfCnpj(prompt, 'CPF para promoção', confirmPromotionCpfCnpj, skipPromotionCpfCnpj)
  },
  [is.STATUS_WAITING_FIDELITY_CPFCNPJ]: prompt => {
    const { settings } = prompt
    return askCpfCnpj(prompt, `CPF ou CNPJ para ${nameLoyalty(settings)}`, confirmFidelityCpfCnpj, skipFidelityCpfCnpj)
  },
  [is.STATUS_WAITING_COVENANT_PIN]: ({ dispatch, close, clearOrLeave }) => {
    const isOnPinPad = dispatch(requestCovenantPinOnPinPad()) !== null
    return {
      title: `Senha do convênio${isOnPinPad ? ' (pode digitar no PinPad)' : ''}`,
      mask: CODE_MASK,
      password: true,
      onConfirm: pin => dispatch(confirmCovenantPin(pin, close)),
      onCancel: clearOrLeave(() => {
        // Runs after the entry has closed. The PinPad request and the covenant's data are dropped
        // first; `closeAnd` then dispatches the returned way back, so the payment methods open
        // without leftovers of this attempt.
        dispatch(cancelCovenantPinOnPinPad())
        dispatch(updateSaleReducer({ covenantPaymentData: null, covenantPinCpfCnpj: null }))
        return backToPaymentMethods()
      }),
    }
  },
  [is.STATUS_WAITING_USER_SELLER]: ({ dispatch, settings, sale, closeAnd }) => {
    // Null opens no value entry: with these settings the seller isn't asked for a bare code.
    if (asksSellerLogin(settings, sale)) return null
    return {
      title: 'Informe o vendedor',
      mask: CODE_MASK,
      // The entry closes with the status: a guest, whose sale stays at this question, can type another number.
      onConfirm: code => {
        dispatch(updateValueGetterReducer({ value: '' }))
        return dispatch(selectSellerByCode(code))
      },
      onCancel: closeAnd(skipSeller),
    }
  },
} satisfies StatusPrompts

/** The entry closes when the status changes. */
function askPayer(prompt: PromptTools, confirm: (text: string) => AppThunk<unknown>): ValueGetterRequest {
  // The arrow passes on the text alone. `askCpfCnpj` also offers `close`, which these thunks
  // therefore don't get.
  return askCpfCnpj(prompt, 'CPF ou CNPJ do cliente', text => confirm(text), backToPaymentMethods)
}

/** Begins with the number that the line proposes. */
function askCpfCnpj(
  { dispatch, sale, close, clearOrLeave }: PromptTools,
  title: string,
  confirm: (text: string, done: () => void) => AppThunk<unknown>,
  leave: () => AppThunk<unknown>,
): ValueGetterRequest {
  // A proposed number counts as typed text for `clearOrLeave`: the first cancel empties the field,
  // and only a cancel on the empty field leaves.
  return {
    title,
    mask: CPFCNPJ_MASKS,
    value: sale.interactiveHumanIn,
    onConfirm: text => dispatch(confirm(text, close)),
    onCancel: clearOrLeave(leave),
  }
}

function nameLoyalty({ fidelity, vip }: AppState['HelperSettings']): string {
  // Without VIP it is 'fidelidade', even if `fidelity` is missing or inactive. With VIP, an active
  // `fidelity` is named beside it.
  if (!vip.active) return 'fidelidade'
  return fidelity?.active ? 'fidelidade e preço VIP' : 'preço VIP'
}
