import type { AppThunk } from '@/core/store'
import { giveVoucherBack } from '@/payment/records/voucherFields'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SalePayment } from '@/type/SalePayment'

/** Gives the voucher of a payment that was taken back its value again, the cash that would have gone out included. */
export function releaseExchangeVoucherPayment({
  iddocumentreturn,
  value,
}: Pick<SalePayment, 'iddocumentreturn' | 'value'>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!iddocumentreturn) return
    const refunds = getState().SceneSale.exchangeVoucherCashRefundList
    const refund = refunds.find(({ iddocument }) => iddocument === iddocumentreturn)
    await giveVoucherBack(iddocumentreturn, value + (refund?.amount ?? 0))
    if (refund) {
      const exchangeVoucherCashRefundList = getState().SceneSale.exchangeVoucherCashRefundList.filter(
        other => other.iddocument !== iddocumentreturn,
      )
      dispatch(updateSaleReducer({ exchangeVoucherCashRefundList }))
    }
  }
}
