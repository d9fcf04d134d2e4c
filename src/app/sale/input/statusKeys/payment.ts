/** Paying: the method, its amount, and what is still taken off or put on the sale. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { printContent } from '@/device/print/printContent'
import { printBillToPay } from '@/order/presale/savePreSale'
import { togglePreSaleSurchargeWaiver } from '@/order/presale/togglePreSaleSurchargeWaiver'
import { isDeliveryFeeMode } from '@/order/rules/orderSettings'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { confirmPaymentInstallments } from '@/payment/entry/confirmPaymentInstallments'
import { confirmPaymentValue } from '@/payment/entry/confirmPaymentValue'
import { payWithExchangeVoucher } from '@/payment/entry/exchangeVoucher'
import { NSU_MAX_LENGTH } from '@/payment/entry/normalizeNsu'
import { confirmPaymentNsu } from '@/payment/entry/paymentNsu'
import { identifyFidelityCustomer, reidentifyPromotionCustomer } from '@/sale/engine/customer/promotionCpfCnpj'
import { toggleNfeRequest } from '@/sale/engine/customer/toggleNfeRequest'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { savePreSaleAndReset } from '@/sale/engine/document/savePreSaleAndReset'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { applyReturnableVoucher } from '@/sale/engine/promotion/applyReturnableVoucher'
import { canPrintPixCode, isHotkeyAvailable } from '@/sale/input/actionGroups'
import { confirmOpenSaleCancellation } from '@/sale/input/cancellations'
import { choosePaymentMethod } from '@/sale/input/choosePaymentMethod'
import type { KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import { TOTALS_FROM_SERVICE_ORDER } from '@/sale/input/refusals'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { isPaidOperation } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import { chargeServiceFee } from '@/sale/totals/serviceFee'
import {
  STATUS_CANCELLING_PAYMENT,
  STATUS_CONFIRMING_FINISH_DOCUMENT,
  STATUS_SEARCHING_CUSTOMER,
  STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT,
  STATUS_WAITING_PAYMENT_INSTALLMENTS,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PAYMENT_NSU,
  STATUS_WAITING_PAYMENT_VALUE,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_QRCODE_PAYMENT,
  STATUS_WAITING_RETURNABLE_SEQUENTIAL,
  STATUS_WAITING_SALE_DISCOUNT,
  STATUS_WAITING_SALE_SURCHARGE,
} from '@/type/sale'
import { askCashDrawer, askSaleSurcharge, informCpfCnpj, switchOperation } from './commonCommands'
import { cardOperationRules } from './tefClient'
import {
  clearNumberRule,
  clearRule,
  confirmNumberRule,
  type FieldEntry,
  isDigit,
  isLetterOrDigit,
  listRules,
  type NumberEntry,
  readTypedNumber,
  toggleUnitRule,
  typeNumberRules,
  typeRule,
  withUnit,
} from './textEntry'

/**
 * Caps what the exchange voucher entry accepts; the returnable entry takes digits too, but sets no
 * maximum of its own.
 */
const RETURN_COUPON_MAX_LENGTH = 8
const QR_CODE_SIZE = 8

/**
 * The clear, confirm and type rules of the value status all get this one object, so they work on
 * the same field with the same prefix. The entry descriptions have to stand above PAYMENT_KEYS,
 * because the rule builders receive them while that table is being built.
 */
const PAYMENT_VALUE: FieldEntry = {
  field: 'paymentValue',
  prefix: () => 'Informe o valor R$ ',
  keepsPrefix: true,
}
const SALE_DISCOUNT: NumberEntry = { prefix: withUnit('Desconto') }
/**
 * The label is worked out at each press, since the same status takes a delivery fee or an ordinary
 * surcharge depending on the settings and the kind of presale.
 */
const SALE_SURCHARGE: NumberEntry = {
  prefix: press => withUnit(isDeliveryFee(press) ? 'Taxa de entrega' : 'Acréscimo')(press),
}

/**
 * Within a status the first rule whose key matches and whose condition holds wins, so the order is
 * part of the behaviour. In the discount status a typed line meets the first CONFIRM rule and is
 * applied, while an empty one falls through to the shared CONFIRM and CANCEL rule and just leaves.
 * With those two swapped, a typed discount would never be applied.
 */
export const PAYMENT_KEYS: StatusKeys = {
  [STATUS_WAITING_PAYMENT_METHOD]: paymentMethodRules(),
  [STATUS_WAITING_PAYMENT_VALUE]: [
    { key: 'CANCEL', act: () => backToPaymentMethods() },
    clearNumberRule(PAYMENT_VALUE),
    confirmNumberRule(PAYMENT_VALUE, confirmPaymentValue),
    ...typeNumberRules(PAYMENT_VALUE),
  ],
  [STATUS_WAITING_PAYMENT_INSTALLMENTS]: [
    { key: 'CANCEL', act: () => backToPaymentMethods() },
    clearRule(),
    { key: 'CONFIRM', act: confirmInstallments },
    typeRule(isDigit),
  ],
  [STATUS_WAITING_PAYMENT_NSU]: [
    { key: 'CANCEL', act: () => backToPaymentMethods() },
    clearRule(),
    { key: 'CONFIRM', act: ({ line }) => confirmPaymentNsu(line) },
    typeRule(isLetterOrDigit, { maxLength: NSU_MAX_LENGTH, upperCase: true }),
  ],
  [STATUS_WAITING_QRCODE_PAYMENT]: [
    { key: 'CANCEL', act: () => backToPaymentMethods() },
    {
      key: 'REPRINT_SALE',
      // While this is false no rule matches the key, so the press does nothing and the sale keeps
      // waiting for the payment.
      when: ({ state }) => canPrintPixCode(state),
      act: () => printQrCode(),
    },
  ],
  [STATUS_CANCELLING_PAYMENT]: [
    { key: 'CANCEL', act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }) },
    { key: 'CONFIRM', act: ({ sale }) => cancelPayment(sale.selectedPaymentCancellationIndex ?? 0) },
    ...listRules('selectedPaymentCancellationIndex', sale => sale.paymentList),
  ],
  [STATUS_WAITING_SALE_DISCOUNT]: [
    { key: 'CONFIRM', when: isTyped, act: press => applySaleDiscount(readTypedNumber(SALE_DISCOUNT, press) ?? 0) },
    { key: ['CONFIRM', 'CANCEL'], act: () => leaveToPaymentMethods() },
    toggleUnitRule(SALE_DISCOUNT),
    clearNumberRule(SALE_DISCOUNT),
    ...typeNumberRules(SALE_DISCOUNT),
  ],
  [STATUS_WAITING_SALE_SURCHARGE]: [
    { key: 'CONFIRM', when: isTyped, act: confirmSaleSurcharge },
    { key: ['CONFIRM', 'CANCEL'], act: leaveSaleSurcharge },
    toggleUnitRule(SALE_SURCHARGE),
    clearNumberRule(SALE_SURCHARGE),
    ...typeNumberRules(SALE_SURCHARGE),
  ],
  [STATUS_WAITING_RETURNABLE_SEQUENTIAL]: [
    { key: 'CANCEL', act: () => leaveToPaymentMethods() },
    clearRule(),
    { key: 'CONFIRM', act: ({ line }) => (line ? applyReturnableVoucher(line) : undefined) },
    typeRule(isDigit),
  ],
  [STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT]: [
    { key: 'CANCEL', act: () => leaveToPaymentMethods() },
    clearRule(),
    { key: 'CONFIRM', act: payWithVoucher },
    typeRule(isDigit, { maxLength: RETURN_COUPON_MAX_LENGTH }),
  ],
}

/**
 * The refusal for service orders has to stay above the separate rules for the same actions: those
 * are reached only when the sale has no service order. The presale save likewise stands before the
 * switch to a budget, so a press that carries both actions saves an open presale, and switches
 * only when none is selected and budgets are active.
 */
function paymentMethodRules(): KeyRule[] {
  return [
    { key: 'CONFIRM', act: () => choosePaymentMethod() },
    { key: 'CANCEL', act: () => backToProductsFromPayment() },
    {
      key: [
        'APPLY_DISCOUNT',
        'APPLY_SURCHARGE',
        'TEN_PERCENT_SURCHARGE',
        'WAIVE_TEN_PERCENT_SURCHARGE',
        'RETURNABLE_DISCOUNT',
        'SWITCH_TO_BUDGET',
        'SAVE_PRESALE',
      ],
      when: ({ sale }) => sale.serviceOrder !== null,
      // Only the error is set; the status stays, so the operator can go on choosing a method.
      act: () => updateSaleReducer({ interactiveError: TOTALS_FROM_SERVICE_ORDER }),
    },
    // The methods lie in two columns, filled row by row.
    { key: 'MOVE_UP', act: press => highlightMethod(press, -2) },
    { key: 'MOVE_RIGHT', act: press => (isInLeftColumn(press) ? highlightMethod(press, 1) : undefined) },
    { key: 'MOVE_LEFT', act: press => (isInLeftColumn(press) ? undefined : highlightMethod(press, -1)) },
    { key: 'MOVE_DOWN', act: press => highlightMethod(press, 2) },
    // Often the same key as the budget's, which an open presale can't become.
    { key: 'SAVE_PRESALE', when: ({ sale }) => sale.selectedPreSale !== null, act: () => savePreSaleAndReset() },
    { key: 'SWITCH_TO_BUDGET', when: ({ settings }) => settings.budget.active, act: switchOperationAndMethods },
    {
      key: 'CANCEL_PRODUCT',
      // With nothing paid yet the key is ignored, which keeps the cancelling status from opening
      // on an empty list.
      when: ({ sale }) => sale.paymentList.length > 0,
      // The index is set along with the status, so the selection starts at the first payment
      // instead of where an earlier cancellation left it.
      act: () => updateSaleReducer({ saleStatus: STATUS_CANCELLING_PAYMENT, selectedPaymentCancellationIndex: 0 }),
    },
    { key: 'APPLY_SURCHARGE', act: askSaleSurcharge },
    { key: 'APPLY_DISCOUNT', act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_SALE_DISCOUNT }) },
    { key: 'INFORM_CPF', act: informCpfCnpj },
    { key: 'REQUEST_NFE', act: () => toggleNfeRequest() },
    { key: 'INFORM_CPF_PROMOTION', act: () => reidentifyPromotionCustomer() },
    { key: 'INFORM_CPF_FIDELITY', act: () => identifyFidelityCustomer() },
    {
      key: 'TEN_PERCENT_SURCHARGE',
      // If the surcharge was waived, the key takes the waiver back through the same toggle that
      // grants it; otherwise it charges the service fee.
      act: ({ sale }) => (sale.surchargeWaived ? togglePreSaleSurchargeWaiver() : chargeServiceFee(true)),
    },
    {
      key: 'WAIVE_TEN_PERCENT_SURCHARGE',
      // Wrapped in a function so that availability is asked at each press and not once, when the
      // table is built.
      when: () => isHotkeyAvailable('WAIVE_TEN_PERCENT_SURCHARGE'),
      act: () => togglePreSaleSurchargeWaiver(),
    },
    { key: 'CANCEL_OPEN_SALE', act: () => confirmOpenSaleCancellation() },
    { key: 'OPEN_CASH_DRAWER', when: ({ settings }) => settings.printer.allowDrawerOpening, act: askCashDrawer },
    {
      key: 'REPRINT_SALE',
      // The same action prints the Pix code in the QR code status; here it prints the bill, and
      // only for an open presale.
      when: ({ sale }) => sale.selectedPreSale !== null,
      act: () => printBillToPay(),
    },
    ...cardOperationRules(),
    {
      key: 'RETURNABLE_DISCOUNT',
      when: ({ settings }) => settings.general.activeReturnableControl,
      act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_RETURNABLE_SEQUENTIAL }),
    },
    { key: 'CONSULT_CUSTOMER', act: () => updateSaleReducer({ saleStatus: STATUS_SEARCHING_CUSTOMER }) },
  ]
}

/**
 * A typed "0" counts as typed and is applied as a value; only an empty line makes Confirm leave
 * the entry.
 */
function isTyped({ line }: KeyPress): boolean {
  return line !== ''
}

function isDeliveryFee({ settings, sale }: KeyPress): boolean {
  return isDeliveryFeeMode(settings, sale.preSaleType)
}

/**
 * Indexes count from zero, row by row: 0, 2 and 4 lie on the left, 1 and 3 on the right. With
 * nothing selected the index is taken as 0, so the left column is assumed.
 */
function isInLeftColumn({ sale }: KeyPress): boolean {
  return (sale.selectedPaymentMethodIndex ?? 0) % 2 === 0
}

/**
 * Moves only onto a method that exists. With five methods (0 to 4), down from 3 asks for 5 and up
 * from 1 asks for -1; both read undefined from the list, so the highlight stays. The same check
 * stops a move to the right from 4, the lone method of the last row.
 */
function highlightMethod({ sale }: KeyPress, step: number): AppThunk<unknown> | undefined {
  const selectedPaymentMethodIndex = (sale.selectedPaymentMethodIndex ?? 0) + step
  return sale.paymentMethodList[selectedPaymentMethodIndex]
    ? updateSaleReducer({ selectedPaymentMethodIndex })
    : undefined
}

/** Not every method may be used in a budget; where budgets take no money, this one only needs a yes to what is on screen. */
function switchOperationAndMethods(press: KeyPress): AppThunk<Promise<void>> | undefined {
  // When switchOperation returns nothing, that is passed on and neither the methods nor the status
  // change.
  const switching = switchOperation(press)
  return (
    switching &&
    (async (dispatch, getState) => {
      // Must be awaited: the lines below decide by the operation as it is after the switch, so
      // they read the state afresh instead of using the press, which still holds the old one.
      await dispatch(switching)
      const { SceneSale, HelperSettings } = getState()
      if (isPaidOperation(HelperSettings, SceneSale)) return dispatch(loadPaymentMethodList())
      dispatch(updateSaleReducer({ saleStatus: STATUS_CONFIRMING_FINISH_DOCUMENT }))
    })
  )
}

function confirmInstallments({ line }: KeyPress): AppThunk<Promise<void>> {
  return dispatch => {
    // The count goes into the state first because the confirmation gets no argument. Number turns
    // "03" into 3 and an empty line into 0, so Confirm without typing stores 0.
    dispatch(updateSaleReducer({ paymentInstallments: Number(line) }))
    return dispatch(confirmPaymentInstallments())
  }
}

function confirmSaleSurcharge(press: KeyPress): AppThunk<Promise<void>> {
  // The last argument uses the same test that chose the label, so what the operator read and what
  // is applied agree on whether this is a delivery fee.
  return applySaleSurcharge(readTypedNumber(SALE_SURCHARGE, press) ?? 0, undefined, false, isDeliveryFee(press))
}

/**
 * The surcharge can be asked for from the product entry as well as from payment, so the way out
 * depends on the status before it. Every earlier status other than the product entry leads to the
 * payment methods.
 */
function leaveSaleSurcharge({ sale }: KeyPress) {
  const isEntry = sale.lastSaleStatus === STATUS_WAITING_PRODUCT
  return updateSaleReducer({
    saleStatus: isEntry ? STATUS_WAITING_PRODUCT : STATUS_WAITING_PAYMENT_METHOD,
    ...lineFields(''),
  })
}

/**
 * Clears the line in the same update that changes the status, so a half-typed discount or voucher
 * number doesn't show up as input to the payment methods.
 */
function leaveToPaymentMethods() {
  return updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, ...lineFields('') })
}

function payWithVoucher({ line }: KeyPress): AppThunk<Promise<void>> {
  return dispatch => {
    // The line can be emptied before the voucher is used, because its text was already taken from
    // the press and doesn't depend on the state any more.
    dispatch(setInteractiveHuman(''))
    return dispatch(payWithExchangeVoucher(line))
  }
}

/** Gives the customer the Pix code on paper. */
function printQrCode(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const state = getState()
    const printer = new PrintBuilder(state.HelperSettings)
    const code = printer.qrcode(state.SceneSale.paymentQrCodeAddress ?? '', QR_CODE_SIZE)
    // A printing failure ends here: it is logged and shown, but not thrown on, and the sale status
    // isn't touched. The sale goes on waiting for the Pix payment and the key can be pressed
    // again.
    try {
      await printContent(state, dispatch, printer.reset() + code + printer.feed(1))
    } catch (error) {
      console.error('Falha ao imprimir o QR-Code do Pix:', error)
      showFastMessage('Não foi possível imprimir o QR-Code. Verifique a impressora.', 'danger')
    }
  }
}
