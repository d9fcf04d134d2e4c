/*
 * Turns the chosen number of installments into a payment. The number is brought into range and
 * stored, then the method decides: a TEF method charges the card or shows the store's own Pix
 * code, and the rest is recorded directly with the payer who was set aside earlier. For the static
 * Pix, the card's discount or surcharge is taken off first, since the code is built from the
 * amount in the sale's state. The state is read again after each step that may have changed it.
 */
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { generateQrCodeImage } from '@/helper/Function/generateQrCodeImage'
import { reportError } from '@/helper/Function/report/reportError'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { clearPaymentMethodAdjustment } from '@/sale/totals/paymentMethodAdjustment'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_QRCODE_PAYMENT } from '@/type/sale'
import { addPayment } from './addPayment'
import { buildPixStaticCode } from './buildPixStaticCode'
import { chargeCard } from './chargeCard'
import { getPendingPayer } from './payerData'
import { askPaymentCustomerCpfCnpj } from './paymentCustomer'
import { reportMissingPaymentMethod } from './reportMissingPaymentMethod'

/** Takes the number of installments and charges the card, or records what needs no charge. */
export function confirmPaymentInstallments(onSuccess: () => unknown = () => {}): AppThunk<Promise<void>> {
  return runSaleCommand(takeInstallments(onSuccess), { joinAs: 'confirmPaymentInstallments', locks: true })
}

function takeInstallments(onSuccess: () => unknown): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodList, selectedPaymentMethodIndex, paymentInstallments } = getState().SceneSale
    // No selection becomes index -1, which finds nothing; index 0 remains a valid choice.
    const method = paymentMethodList[selectedPaymentMethodIndex ?? -1]
    if (!method) return dispatch(reportMissingPaymentMethod('as parcelas'))

    // Whatever was typed becomes a whole number of at least 1: 2.9 gives 2, while an empty entry,
    // letters, 0 or -3 give 1.
    const installments = Math.max(1, Math.floor(Number(paymentInstallments)) || 1)
    // Zero or a missing maximum means no limit. With a maximum of 3, an entry of 4 is refused and
    // set back to 1.
    const maximum = Math.round(Number(method.installments) || 0)
    if (maximum > 0 && installments > maximum) {
      dispatch(setInteractiveHuman(''))
      return dispatch(
        updateSaleReducer({ paymentInstallments: 1, interactiveError: `Máximo de parcelas permitido: ${maximum}` }),
      )
    }
    dispatch(updateSaleReducer({ paymentInstallments: installments }))
    try {
      // A failing callback is logged and does not stop the payment.
      await onSuccess()
    } catch (error) {
      console.error('Erro em onSuccess de confirmPaymentInstallments:', error)
    }
    dispatch(setInteractiveHuman(''))

    // Read after the callback, which may have changed the sale.
    const { HelperSettings: settings, SceneSale: sale } = getState()
    if (settings.general.saleModel === SALEMODEL_SELFCHECKOUT) {
      // A self-checkout takes no part payments here: the amount becomes all that is due.
      dispatch(updateSaleReducer({ paymentValue: sale.totalRemaining }))
    }
    // With nothing left to pay there is nothing to charge, so even a TEF method goes on to be
    // recorded below.
    if (sale.totalRemaining > 0 && String(method.tefmodel ?? '').trim()) {
      return dispatch(usesStaticPix() ? showStaticPix() : chargeCard(method))
    }
    // The payer was set aside before the installments were asked for. An undefined document means
    // that nobody is set aside; an empty one still belongs to a known customer.
    const payer = getPendingPayer(getState)
    // Empty for a customer who is known by a code of letters.
    const isPayerKnown = payer.customer_cpf_cnpj !== undefined
    // A restart has forgotten who buys on account: nobody would owe it.
    if (method.type === 'covenant' && !isPayerKnown) return dispatch(askPaymentCustomerCpfCnpj())
    await dispatch(addPayment(payer))

    /** The store's own Pix key stands in for the card while there is no network, or always. */
    function usesStaticPix(): boolean {
      const { usePixKeyWhenOffline, forcePixKeyPayment } = settings.tef
      const isOffline = !getState().HelperDiagnostic.statusInternet
      // Forcing the key wins even while online; otherwise both the setting and a lost connection
      // are needed.
      return Boolean(forcePixKeyPayment || (usePixKeyWhenOffline && isOffline))
    }
  }
}

function showStaticPix(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Must come before the state is read: the amount in the code would otherwise still contain the
    // card's terms.
    await dispatch(dropCardTerms())
    const { HelperSettings: settings, SceneSale: sale } = getState()
    try {
      const code = buildPixStaticCode({ pixKey: settings.store.pixKey, amount: sale.paymentValue })
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_QRCODE_PAYMENT,
          paymentQrCodeContent: await generateQrCodeImage(code, true),
          paymentQrCodeId: null,
          paymentQrCodeAddress: code,
        }),
      )
    } catch (error) {
      reportError('medium', 'terminal-sale', `Falha ao montar o Pix da loja: ${getErrorMessage(error)}`)
      // The message is set after the return to the methods, so that it is shown there.
      await dispatch(backToPaymentMethods())
      dispatch(
        updateSaleReducer({
          interactiveError: 'A chave Pix da loja não está cadastrada. Escolha outra forma de pagamento.',
        }),
      )
    }
  }
}

/** What is recorded as a Pix has neither the discount nor the surcharge of the card: the code must not ask for it. */
function dropCardTerms(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodAdjustment: terms, paymentValue, totalRemaining: before } = getState().SceneSale
    const recordedUnder = getState().HelperSettings.finance?.idpaymentmethodOfflinePix
    // Nothing changes without an adjustment, without a method to record the Pix under, or when the
    // adjustment belongs to that very method. The id is compared as text.
    if (!terms || !recordedUnder || String(recordedUnder) === terms.idpaymentmethod) return
    await dispatch(clearPaymentMethodAdjustment())
    const { totalRemaining } = getState().SceneSale
    // Whoever was paying everything still pays everything: with a discount of 5, 95 due becomes
    // 100 and so does the amount. A part of 40 stays 40. If a surcharge had made 105 due, a part
    // of 102 is cut to the 100 that remain.
    const isWhole = paymentValue >= before
    dispatch(updateSaleReducer({ paymentValue: isWhole ? totalRemaining : Math.min(paymentValue, totalRemaining) }))
  }
}
