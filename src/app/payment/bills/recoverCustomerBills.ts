import type { AppThunk } from '@/core/store'
import { STATUS_CUSTOMER_PAYING_BILL } from '@/type/sale'
import { findOpenBillPayment } from './billPayment'
import { loadCustomerReceivables } from './customerBills'
import { resumeBillPayment } from './settleBillPayment'

/** As the sale scene opens: ends a payment of bills that was interrupted, and reads restored bills anew. */
export function recoverCustomerBills(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      if (await findOpenBillPayment()) await dispatch(resumeBillPayment())
      else if (getState().SceneSale.saleStatus === STATUS_CUSTOMER_PAYING_BILL)
        await dispatch(loadCustomerReceivables())
    } catch (error) {
      console.error('Falha ao retomar o recebimento de contas:', error)
    }
  }
}
