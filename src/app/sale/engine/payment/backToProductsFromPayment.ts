import type { AppThunk } from '@/core'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { runSaleCommand } from '../state/runSaleCommand'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { calculateSaleTotals } from '../totals/calculateSaleTotals'
import { leavePaymentPhase } from './saleBeforePromotions'

/** Back to the items, at their prices before the payment phase. Cashback is given back; other payments stay. */
export function backToProductsFromPayment(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const paymentList = getState().SceneSale.paymentList.filter(payment => payment.type !== 'cashback')
    dispatch(updateSaleReducer({ paymentList }))
    await dispatch(leavePaymentPhase())
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, paymentMethodAdjustment: null }))
    await dispatch(calculateSaleTotals())
  })
}
