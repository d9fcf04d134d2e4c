import type { AppThunk } from '@/core/store'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { wasPaidBefore } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SalePayment } from '@/type/SalePayment'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { leavePaymentPhase } from './saleBeforePromotions'

/** Back to the items, at their prices before the payment phase. Cashback is given back; other payments stay. */
export function backToProductsFromPayment(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const clubCashback = settings.mercafacil?.active && String(settings.mercafacil.idpaymentmethodCashback)
    const isCashback = ({ type, idpaymentmethod }: SalePayment) =>
      type === 'cashback' || idpaymentmethod === clubCashback
    // The guest whose cashback paid a part of the comanda may have left.
    const paymentList = sale.paymentList.filter(payment => wasPaidBefore(sale, payment) || !isCashback(payment))
    dispatch(updateSaleReducer({ paymentList }))
    await dispatch(leavePaymentPhase())
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, paymentMethodAdjustment: null }))
  })
}
