/*
 * Acts on the status that a self-checkout sale has taken: it opens the question or dialog that
 * belongs to it, or moves the sale on when chooseScreen finds no screen. Two statuses are turned
 * back into the cart status. A missing CPF is remembered across that change, so the next entry
 * into the cart can ask for it and go on to the payment.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { playSound } from '@/helper/Function/playSound'
import { reportError } from '@/helper/Function/report/reportError'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { showStatusConfirmation, showStatusPrompt } from '@/sale/input/statusPrompts'
import { resetProduct } from '@/sale/item/resetProduct'
import { isWeightAlarm } from '@/sale/screen/selfCheckout/securityBalance/watchSecurityBalance'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { chooseScreen } from './chooseScreen'
import { askSelfCheckoutCpf } from './finishSelfCheckoutPurchase'

/** The way to the payment stopped for a CPF, which is asked here over the cart. */
const getOpenQuestion = defineSaleMemory(() => ({ isCpfMissing: false }))

/** Opens what a status asks of the guest, and leads the sale out of one that he can't answer. */
export function enterSelfCheckoutStatus(status: is.SaleStatus): AppThunk {
  return (dispatch, getState) => {
    // The screen comes from the store and the branches below from the argument, so callers must
    // pass the status that the sale already has.
    const screen = chooseScreen(getState().SceneSale)
    const question = getOpenQuestion(getState)
    if (!screen) return dispatch(leaveStatusWithoutScreen(status))
    // Noted before the status changes, so that entering STATUS_WAITING_PRODUCT finds it.
    if (status === is.STATUS_WAITING_CUSTOMER_CPFCNPJ) question.isCpfMissing = true
    if (status === is.STATUS_WAITING_CUSTOMER_CPFCNPJ || status === is.STATUS_SHOWING_PRODUCT_NOT_FOUND) {
      dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
      return
    }
    if (status === is.STATUS_WAITING_PRODUCT && question.isCpfMissing) {
      // Cleared before asking: a guest who dismisses the question isn't asked again each time he
      // comes back to the cart.
      question.isCpfMissing = false
      return dispatch(askSelfCheckoutCpf(true))
    }
    if (isWeightAlarm(status)) playSound('notificationLong')
    if (screen !== 'consumptionType' && screen !== 'priorityType') dispatch(showStatusConfirmation())
    dispatch(showStatusPrompt())
  }
}

function leaveStatusWithoutScreen(status: is.SaleStatus): AppThunk {
  return (dispatch, getState) => {
    if (status === is.STATUS_WAITING_PRODUCT_PRICE) {
      showFastMessage('Produto indisponível no auto-atendimento. Por favor, chame um atendente.', 'warning', 8000)
      playSound('paymentDenied')
      return dispatch(resetProduct())
    }
    reportError('high', 'sale-status', `Status não tratado no auto-atendimento: ${status}`)
    const { idDocument, paymentList } = getState().SceneSale
    // Comes before the test for payments, because a sale that is stored and paid has both and must
    // not be sent to pay again.
    if (idDocument) {
      dispatch(resetSaleState())
      const text = 'Houve um problema não identificado, mas fique tranquilo, sua compra foi finalizada com sucesso!'
      showFastMessage(text, 'warning', 10_000)
    } else if (paymentList.length > 0) {
      // Money was taken and nothing is stored: the sale must be finished or given back, never dropped.
      dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, finalizeFailed: true }))
    } else {
      // Nothing paid and nothing stored: only the status changes, so the cart keeps its products.
      dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
    }
  }
}
