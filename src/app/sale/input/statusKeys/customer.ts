/** Who the customer is, and who sells. */

import type { AppThunk } from '@/core/store'
import { closeCustomerBillPayment, confirmBillPaymentCpfCnpj } from '@/payment/bills/customerBills'
import { isVerantisEnabled } from '@/payment/club/verantis/isVerantisEnabled'
import { cancelCustomerName, confirmCustomerName } from '@/payment/customer/customerName'
import { confirmFidelityCpfCnpj, skipFidelityCpfCnpj } from '@/payment/customer/fidelityCpfCnpj'
import { leaveCustomerRegistration } from '@/payment/customer/leaveCustomerRegistration'
import { setVerantisIdentifier, skipVerantisIdentifier } from '@/payment/customer/verantisIdentifier'
import { confirmCovenantCpfCnpj } from '@/payment/entry/covenantPayment'
import { confirmCashbackCpfCnpj, confirmPaymentCustomerCpfCnpj } from '@/payment/entry/identifiedPayers'
import { askPaymentCustomerCpfCnpj, reusePaymentCustomerCpfCnpj } from '@/payment/entry/paymentCustomer'
import { confirmCustomerCpfCnpj, skipCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import {
  acceptPromotionCpfCnpjOnDocument,
  confirmPromotionCpfCnpj,
  declinePromotionCpfCnpjOnDocument,
  skipPromotionCpfCnpj,
} from '@/sale/engine/customer/promotionCpfCnpj'
import { startDocumentCancellation } from '@/sale/engine/document/startDocumentCancellation'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { selectSellerByCode, skipSeller } from '@/sale/engine/seller'
import { confirmOpenSaleCancellation } from '@/sale/input/cancellations'
import { CLUB_IDENTIFIER_LENGTH } from '@/sale/input/entryLengths'
import type { KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import { enterPriceConsult } from '@/sale/item/priceConsult'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  SALEMODEL_SELFCHECKOUT,
  STATUS_CONFIRMING_EXIT,
  STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT,
  STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
  STATUS_CREATING_CUSTOMER,
  STATUS_REVIEWING_CUSTOMER,
  STATUS_SEARCHING_CUSTOMER,
  STATUS_WAITING_CASHBACK_CPFCNPJ,
  STATUS_WAITING_COVENANT_CPFCNPJ,
  STATUS_WAITING_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT,
  STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
  STATUS_WAITING_CUSTOMER_NAME,
  STATUS_WAITING_FIDELITY_CPFCNPJ,
  STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_USER_SELLER,
} from '@/type/sale'
import { askToReprintDocument, BILL_BUDGET_RULE, isTraditional, switchOperation } from './commonCommands'
import {
  clearCpfCnpjRule,
  clearRule,
  isDigit,
  isLetterOrDigit,
  isPrintable,
  typeCpfCnpjRule,
  typeRule,
} from './textEntry'

/**
 * Longest customer name that the typing rule below lets in, spaces counted. CONFIRM does not look
 * at it, so it limits typing alone.
 */
const NAME_LENGTH = 40

/**
 * The rule lists are built once, when the module loads. Whatever depends on the sale or the
 * settings must therefore be read inside `when` or `act`, which get the current key press. Two
 * statuses treat an empty line apart: CANCEL on a half typed name clears it and a second CANCEL
 * gives the name up, while CONFIRM without a seller code does nothing, so that going on without a
 * seller takes CANCEL.
 */
export const CUSTOMER_KEYS: StatusKeys = {
  [STATUS_WAITING_CUSTOMER_CPFCNPJ]: customerCpfCnpjRules(),
  [STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION]: clubCustomerRules(),
  [STATUS_WAITING_FIDELITY_CPFCNPJ]: [
    { key: 'CANCEL', act: () => skipFidelityCpfCnpj() },
    clearCpfCnpjRule(),
    { key: 'CONFIRM', act: ({ line }) => confirmFidelityCpfCnpj(line) },
    typeCpfCnpjRule(),
  ],
  [STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT]: [
    { key: 'CONFIRM', act: () => acceptPromotionCpfCnpjOnDocument() },
    { key: 'CANCEL', act: () => declinePromotionCpfCnpjOnDocument() },
  ],
  [STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ]: [
    { key: 'CONFIRM', act: () => reusePaymentCustomerCpfCnpj() },
    { key: 'CANCEL', act: () => askPaymentCustomerCpfCnpj() },
  ],
  [STATUS_WAITING_COVENANT_CPFCNPJ]: payerRules(confirmCovenantCpfCnpj),
  [STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ]: payerRules(confirmPaymentCustomerCpfCnpj),
  [STATUS_WAITING_CASHBACK_CPFCNPJ]: payerRules(confirmCashbackCpfCnpj),
  [STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT]: payerRules(confirmBillPaymentCpfCnpj, closeCustomerBillPayment),
  [STATUS_WAITING_CUSTOMER_NAME]: [
    { key: 'CANCEL', act: ({ line }) => (line ? setInteractiveHuman('') : cancelCustomerName()) },
    clearRule(),
    { key: 'CONFIRM', when: isTraditional, act: takeCustomerName },
    typeRule(press => isLetterOrDigit(press) || press.character === ' ', { maxLength: NAME_LENGTH, asWritten: true }),
  ],
  [STATUS_WAITING_USER_SELLER]: [
    { key: 'CANCEL', act: () => skipSeller() },
    clearRule(),
    { key: 'CONFIRM', act: ({ line }) => (line ? selectSellerByCode(line) : undefined) },
    typeRule(isDigit),
  ],
  [STATUS_CREATING_CUSTOMER]: [{ key: 'CANCEL', act: () => leaveCustomerRegistration() }],
  [STATUS_REVIEWING_CUSTOMER]: [{ key: 'CANCEL', act: () => leaveCustomerRegistration() }],
}

/** Who pays: typed here, or found in the customer search. */
function payerRules(
  confirm: (text: string) => AppThunk<unknown>,
  leave: () => AppThunk<unknown> = backToPaymentMethods,
): KeyRule[] {
  // Four questions share these keys and differ in what `confirm` does with the text. It gets the
  // line just as typed, even when empty, so checking the number is its task. Three of the four
  // leave to the payment methods; the bill payment passes its own way out. The customer search is
  // opened by a change of status alone, without handing the typed text on.
  return [
    { key: 'CANCEL', act: () => leave() },
    clearCpfCnpjRule(),
    { key: 'CONFIRM', act: ({ line }) => confirm(line) },
    { key: 'CONSULT_CUSTOMER', act: () => updateSaleReducer({ saleStatus: STATUS_SEARCHING_CUSTOMER }) },
    typeCpfCnpjRule(),
  ]
}

/**
 * The name comes from the key press, which still holds it after the input line in the store has
 * been emptied. Reading the store at the end instead would find an empty name.
 */
function takeCustomerName({ line }: KeyPress): AppThunk<Promise<void>> {
  return dispatch => {
    dispatch(setInteractiveHuman(''))
    // The caller gets the promise of the confirmation and can wait for it; that of the clearing
    // above is not waited for.
    return dispatch(confirmCustomerName(line))
  }
}

/** One of the clubs also takes a voucher, in whatever characters it is printed. */
function clubCustomerRules(): KeyRule[] {
  // Asked anew at each key press. Reading the setting while the table is built would fix the
  // answer for as long as the program runs.
  const takesVoucher = ({ settings }: KeyPress) => isVerantisEnabled(settings)
  // The four voucher rules must stand before the four for the CPF or CNPJ: those have no `when`
  // and would take CANCEL and CONFIRM from them. The spread comes before `when`, so this condition
  // replaces one that the builder may have set. A voucher typed as "ab12" is entered as "AB12".
  return [
    { key: 'CANCEL', when: takesVoucher, act: () => skipVerantisIdentifier() },
    { ...clearRule(), when: takesVoucher },
    { key: 'CONFIRM', when: takesVoucher, act: ({ line }) => setVerantisIdentifier(line) },
    { ...typeRule(isPrintable, { maxLength: CLUB_IDENTIFIER_LENGTH, upperCase: true }), when: takesVoucher },
    { key: 'CANCEL', act: () => skipPromotionCpfCnpj() },
    clearCpfCnpjRule(),
    { key: 'CONFIRM', act: ({ line }) => confirmPromotionCpfCnpj(line) },
    typeCpfCnpjRule(),
  ]
}

/** This can be the first question of a sale, or the last: the keys of the product entry work here too. */
function customerCpfCnpjRules(): KeyRule[] {
  // CANCEL hands the typed text to skipCustomerCpfCnpj, unlike the other questions here, so what
  // happens to a half typed number is decided there and not in this list.
  return [
    { key: 'BACK_TO_HOME', act: () => updateSaleReducer({ saleStatus: STATUS_CONFIRMING_EXIT }) },
    {
      key: 'CANCEL_OPEN_SALE',
      // A cancelled line stays in productList with its flag set. A sale whose lines are all
      // cancelled thus still counts as open here, and an empty list means that nothing has been
      // entered yet.
      when: ({ sale }) => sale.productList.length > 0,
      act: () => confirmOpenSaleCancellation(),
    },
    { key: 'CANCEL_SALE', act: () => startDocumentCancellation() },
    { key: 'CANCEL', act: ({ line }) => skipCustomerCpfCnpj(line) },
    clearCpfCnpjRule(),
    { key: 'CONFIRM', act: ({ line }) => confirmCustomerCpfCnpj(line) },
    { key: 'REPRINT_SALE', act: () => askToReprintDocument() },
    {
      key: 'CONSULT_PRICE',
      // Self-checkout is the one sale model without this key; a model added later would get it
      // unless it is excluded here too.
      when: ({ settings }) => settings.general.saleModel !== SALEMODEL_SELFCHECKOUT,
      act: () => enterPriceConsult(),
    },
    typeCpfCnpjRule(),
    {
      key: 'SWITCH_TO_BUDGET',
      // This decides whether the key exists, and switchOperation whether the sale may change. With
      // one payment on the sale and enablePayment off, the key passes this test, but
      // switchOperation returns undefined and the sale stays a sale.
      when: ({ settings, sale }) => settings.budget.active && sale.serviceOrder === null,
      act: switchOperation,
    },
    BILL_BUDGET_RULE,
  ]
}
