/*
 * Checks the amount entered for the selected method and sends the payment on its way. A refused
 * amount ends with a message, or silently, before anything else changes. An accepted one is routed
 * by the first rule that fits: a provider's Pix charge, a TEF charge with or without the question
 * of installments, a question about the customer or the NSU, or direct recording. Most of these
 * routes just change the sale's status, and another command goes on from there.
 */
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { createPixCharge } from '@/tef/pix/pixCharge'
import type { PaymentMethodRecord } from '@/type/database'
import type { SaleChange } from '@/type/SceneSale'
import {
  SALEMODEL_SELFCHECKOUT,
  type SaleStatus,
  STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_CASHBACK_CPFCNPJ,
  STATUS_WAITING_COVENANT_CPFCNPJ,
  STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_PAYMENT_INSTALLMENTS,
  STATUS_WAITING_PAYMENT_NSU,
  STATUS_WAITING_QRCODE_PAYMENT,
} from '@/type/sale'
import { addPayment, refuseChange } from './addPayment'
import { confirmPaymentInstallments } from './confirmPaymentInstallments'
import { reportMissingPaymentMethod } from './reportMissingPaymentMethod'

/**
 * Counted in digits of the rounded amount: 999999 passes, while 999999.5 rounds up to seven digits
 * and is refused.
 */
const LONGEST_AMOUNT = 6

/** Takes the amount for the chosen method and sends the payment the way of its kind. */
export function confirmPaymentValue(onSuccess: () => unknown = () => {}): AppThunk<Promise<void>> {
  return runSaleCommand(takePaymentValue(onSuccess), { joinAs: 'confirmPaymentValue', locks: true })
}

function takePaymentValue(onSuccess: () => unknown): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentList, totalRemaining, paymentValue, paymentMethodList, selectedPaymentMethodIndex } =
      getState().SceneSale
    // A sale that is already paid in full takes no further payment. Without any payment yet, a
    // total of zero is not stopped here.
    if (paymentList.length > 0 && totalRemaining <= 0) return
    const method = paymentMethodList[selectedPaymentMethodIndex ?? -1]
    if (!method) return dispatch(reportMissingPaymentMethod('o valor'))

    // The change is examined once the amount itself has passed. The operator must be ?? because ""
    // is a refusal too, a silent one, and || would skip over it.
    const refusal = refuseAmount(method, paymentValue, totalRemaining) ?? refuseChange(paymentValue, getState())
    if (refusal !== null) {
      if (refusal) dispatch(updateSaleReducer({ interactiveError: refusal }))
      return
    }
    // An error from the callback ends the command here, before the payment has been sent anywhere.
    await onSuccess()
    dispatch(setInteractiveHuman(''))
    await dispatch(routePayment(method))
  }
}

/** Null when the amount may be paid; "" when there is nothing to say. */
function refuseAmount(method: PaymentMethodRecord, value: number, remaining: number): string | null {
  // Zero earns a message if the method demands an entered value, and silence otherwise.
  if (!value) return method.requirevalueentry ? 'Informe o valor recebido' : ''
  if (String(Math.round(value)).length > LONGEST_AMOUNT) return 'Valor inválido para o pagamento'
  // With 100 remaining, 120 passes for a method that gives change and is refused for the others.
  return !method.allowchange && value > remaining ? 'Valor deve ser menor que o total restante' : null
}

function routePayment(method: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // The order of the rules below matters. A Pix of the provider goes before the TEF, and a
    // method with a TEF model never gets to the questions about customer or NSU.
    const { HelperSettings: settings, SceneSale: sale } = getState()
    const isSelfCheckout = settings.general.saleModel === SALEMODEL_SELFCHECKOUT
    const ask = (saleStatus: SaleStatus, data: SaleChange = {}) => dispatch(updateSaleReducer({ ...data, saleStatus }))
    // A document already known to the sale is offered for reuse; without one, the given status
    // asks for it.
    const askPayer = (known: unknown, otherwise: SaleStatus) =>
      ask(known ? STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ : otherwise)
    const knownCustomer = sale.customerCpfCnpj || sale.customerCpfCnpjPromotion

    if (settings.mercadopago?.active && Number(method.mercadopago) === 1 && method.type === 'pix') {
      return dispatch(startPixCharge(method))
    }
    if (String(method.tefmodel ?? '').trim()) {
      // A method limited to one installment, or identified by the card, skips the question and
      // goes on with the number held in the sale.
      if (Number(method.installments) > 1 && !method.identifybycard) return ask(STATUS_WAITING_PAYMENT_INSTALLMENTS)
      return dispatch(confirmPaymentInstallments())
    }
    if (method.type === 'covenant') return askPayer(knownCustomer, STATUS_WAITING_COVENANT_CPFCNPJ)
    // Cashback looks at the sale's own customer alone; a document given for a promotion is not
    // offered here, unlike for the account.
    if (method.type === 'cashback') return askPayer(sale.customerCpfCnpj, STATUS_WAITING_CASHBACK_CPFCNPJ)
    // This question goes before the one about the customer, so a method that requires both asks
    // for the NSU first. A self-checkout asks neither and records the payment directly.
    if (method.requirensu && !isSelfCheckout) return ask(STATUS_WAITING_PAYMENT_NSU, { paymentCardNsu: '' })
    if (method.requirecustomer && !isSelfCheckout) {
      return askPayer(knownCustomer, STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ)
    }
    await dispatch(addPayment())
  }
}

/** The provider's QR code; the sale screen follows the charge until it is paid. */
function startPixCharge({ requirevalueentry }: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(setLoading(true))
    try {
      // The charge is made for the amount in the state, which the checks have already accepted.
      const charge = await createPixCharge(getState(), getState().SceneSale.paymentValue)
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_QRCODE_PAYMENT,
          paymentQrCodeContent: charge.qrcode,
          paymentQrCodeId: charge.id,
          paymentQrCodeAddress: charge.qrcode_address,
        }),
      )
    } catch (error) {
      // On the touch screen the amount's entry has closed, and nothing there would ask for it again.
      if (!getState().SceneSale.interactiveIsActive) await dispatch(backToPaymentMethods())
      // The prompt proposes all that is due again: the next Enter must not ask for what was typed before.
      const paymentValue = requirevalueentry ? 0 : getState().SceneSale.totalRemaining
      // Comes after the return to the methods, so the message and the amount are not lost to it.
      // An amount of 0 makes the next Enter ask for the value again.
      dispatch(updateSaleReducer({ interactiveError: escapeHtml(getErrorMessage(error)), paymentValue }))
    } finally {
      // Lifts the veil after a failure as well as after success.
      dispatch(setLoading(false))
    }
  }
}
