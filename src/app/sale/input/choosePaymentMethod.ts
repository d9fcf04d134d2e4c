import type { AppThunk } from '@/core/store'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/**
 * Pays with the method at the index, or with the highlighted one. Its promotions take a moment: a second choice
 * meanwhile would apply them twice, so it does nothing.
 */
export function choosePaymentMethod(index: number | null = null): AppThunk<Promise<void>> {
  const choose: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { saleStatus, selectedPaymentMethodIndex } = getState().SceneSale
    if (saleStatus !== STATUS_WAITING_PAYMENT_METHOD) return
    await dispatch(selectPaymentMethod(index ?? selectedPaymentMethodIndex ?? 0))
  }
  return runSaleCommand(choose, { joinAs: 'choosePaymentMethod' })
}
