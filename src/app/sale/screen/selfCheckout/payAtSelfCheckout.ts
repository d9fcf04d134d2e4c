import type { AppThunk } from '@/core/store'
import { confirmPaymentInstallments } from '@/payment/entry/confirmPaymentInstallments'
import { confirmPaymentValue } from '@/payment/entry/confirmPaymentValue'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PaymentMethodRecord } from '@/type/database'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** The covenant asks who pays and the provider's Pix shows a code: neither knows installments. */
function hasOwnRoute({ type, mercadopago }: PaymentMethodRecord): boolean {
  return type === 'covenant' || (type === 'pix' && Number(mercadopago) === 1)
}

/** The most installments that a guest may choose. */
export function countOfferedInstallments(method: PaymentMethodRecord): number {
  const isOffered = !hasOwnRoute(method) && Number(method.enableselfcheckoutinstallments) === 1
  return isOffered ? Math.max(1, Math.round(Number(method.installments) || 1)) : 1
}

/** Pays all that is still owed with one method. Nothing confirms the touch, so a second one joins the first. */
export function payAtSelfCheckout(methodIndex: number, paymentInstallments = 1): AppThunk<Promise<void>> {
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
