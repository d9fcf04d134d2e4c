import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { confirmPaymentInstallments } from '@/payment/entry/confirmPaymentInstallments'
import { confirmPaymentValue } from '@/payment/entry/confirmPaymentValue'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PaymentMethodRecord, UserRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** The covenant asks who pays and the provider's Pix shows a code: neither knows installments. */
function hasOwnRoute({ type, mercadopago }: PaymentMethodRecord): boolean {
  return type === 'covenant' || (type === 'pix' && Number(mercadopago) === 1)
}

/** Without its provider a Pix shows no code: nobody would look whether it was paid. */
function isConfirmedByMachine(method: PaymentMethodRecord, { mercadopago }: HelperSettings): boolean {
  const hasCode = hasOwnRoute(method) && mercadopago.active
  return method.type === 'covenant' || hasCode || Boolean(String(method.tefmodel ?? '').trim())
}

/** The most installments that a guest may choose. */
export function countOfferedInstallments(method: PaymentMethodRecord): number {
  const isOffered = !hasOwnRoute(method) && Number(method.enableselfcheckoutinstallments) === 1
  return isOffered ? Math.max(1, Math.round(Number(method.installments) || 1)) : 1
}

/** The guest can't say that he has paid: what no machine confirms, like a card on one of its own, an attendant does. */
export function askAttendantForPayment(name: string | undefined, pay: () => unknown): AppThunk {
  return (dispatch, getState) => {
    const value = getState().SceneSale.totalRemaining
    const confirm = ({ iduser }: UserRecord) => {
      const details = { paymentmethod_name: name, value, iduserpermission: iduser }
      void registerSuspiciousAction('selfcheckout-payment-confirmation', details)
      return pay()
    }
    const text = `Chame um atendente: ele confirma que recebeu ${formatMoney(value)} (${escapeHtml(name ?? '')}).`
    dispatch(askPermission('*', confirm, undefined, text))
  }
}

/** Pays with the touched method, once an attendant has confirmed what no machine does. */
export function chooseGuestPayment(methodIndex: number, paymentInstallments = 1): AppThunk<void> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { paymentMethodList, totalRemaining } = SceneSale
    const method = paymentMethodList[methodIndex]
    const pay = () => dispatch(payAtSelfCheckout(methodIndex, paymentInstallments))
    const isConfirmed = !method || totalRemaining <= 0 || isConfirmedByMachine(method, HelperSettings)
    if (isConfirmed) void pay()
    else dispatch(askAttendantForPayment(method.name, pay))
  }
}

/** Pays all that is still owed with one method. Nothing confirms the touch, so a second one joins the first. */
function payAtSelfCheckout(methodIndex: number, paymentInstallments = 1): AppThunk<Promise<void>> {
  const pay: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { saleStatus, paymentMethodList, totalRemaining: paymentValue } = getState().SceneSale
    const method = paymentMethodList[methodIndex]
    if (!method || saleStatus !== STATUS_WAITING_PAYMENT_METHOD) return
    if (paymentValue <= 0) {
      await dispatch(finalizeSale())
      return
    }
    dispatch(updateSaleReducer({ selectedPaymentMethodIndex: methodIndex, paymentValue, paymentInstallments }))
    await dispatch(hasOwnRoute(method) ? confirmPaymentValue() : confirmPaymentInstallments())
  }
  return runSaleCommand(pay, { joinAs: 'payAtSelfCheckout', locks: true })
}
